// The verb `calibrate` on the oscilloscope of the lab board.

#include "tests/host/program.h"
#include "tests/temporary_folder.h"

#include <gtest/gtest.h>

namespace {

TEST(ScopeCalibration, TheScopeIsRightAfterwards) {
    for (const auto& [words, wrong] : {std::pair{"", 0.85}, {"--external 4.5 --gain-error 3", 0.8755}}) {
        const tOutcome outcome = run(std::string("calibrate 0x73E7 --scope ") + words);
        EXPECT_EQ(outcome.exitCode, 0);
        double before[2], after[2];
        ASSERT_EQ(std::sscanf(outcome.output.c_str(),
                              "scopeCh0: expected 0.800000, before %lf, after %lf\n"
                              "scopeCh1: expected 0.800000, before %lf, after %lf",
                              &before[0], &after[0], &before[1], &after[1]),
                  4);
        for (const int channel : {0, 1}) {
            EXPECT_NEAR(before[channel], wrong, 0.001);
            EXPECT_NEAR(after[channel], 0.8, 0.003);
        }
    }
}

TEST(ScopeCalibration, WhatCannotBeCalibratedIsRefused) {
    for (const auto& [words, text] : {std::pair{"0x73E7 --offset-error 0.5", "-234115"},
                                      {"0x70AF", "no scope"},
                                      {"0x73E7 --external 40", "--external 40 lies outside"},
                                      {"0x73E7 --external 4.5 --gain-error 40",
                                       "far off: channel \"scopeCh0\"; value -0.018; at most 0.02; at least -0.02"},
                                      {"0x73E7 --external 0", "must not be 0"}}) {
        const tOutcome outcome = run(std::string("calibrate --scope 2>&1 ") + words);
        EXPECT_NE(outcome.exitCode, 0);
        EXPECT_EQ(count(outcome.output, text), 1) << outcome.output;
    }
}

TEST(ScopeCalibration, TheUserIsToldThatASelfCalibrationLeavesTheGain) {
    for (const auto& [words, isTold] : {std::pair{"--gain-error 5", 1}, {"", 0}, {"--gain-error 5 --external 4.5", 0}})
        EXPECT_EQ(count(run(std::string("calibrate 0x73E7 --scope ") + words).output, "only --external"), isTold);
}

TEST(ScopeCalibration, ALogFileIsLeftOnlyWhenItIsAskedFor) {
    const tTemporaryFolder folder;
    setenv("TEMP", folder.path.c_str(), 1);
    for (const int isWanted : {0, 1}) {
        if (isWanted) setenv("zvhsdc_LOG_CALIBRATION", "1", 1);
        run("calibrate 0x73E7 --scope --external 4.5");
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.path), {}), isWanted);
    }
    unsetenv("zvhsdc_LOG_CALIBRATION");
    unsetenv("TEMP");
}

}

// The verb `read` on the oscilloscope of the lab board.

#include "tests/host/program.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>
#include <sstream>

namespace {

constexpr double kTwoCodes = 0.035;
const std::string kSignals = " --limits -2,2 --input scopeCh0=sine:1.5,10000 --input scopeCh1=0.5 --csv",
                  kRecord = " --rate 1e6 --samples 2500" + kSignals,
                  kTrigger = " --set referenceTriggerType=analogEdge --set referenceTriggerAnalogSource=scopeCh0"
                             " --set pretriggerSamples=100 --set referenceTriggerAnalogLevel=";

// The columns below the head.
std::vector<std::vector<double>> readTable(const std::string& words, const std::string& head) {
    const tOutcome outcome = run("read 0x73E7 " + words);
    EXPECT_EQ(outcome.exitCode, 0);
    std::istringstream lines(outcome.output);
    std::string line;
    std::getline(lines, line);
    EXPECT_EQ(line, head);
    std::vector<std::vector<double>> columns(static_cast<std::size_t>(count(head, ",")) + 1);
    while (std::getline(lines, line)) {
        std::ranges::replace(line, ',', ' ');
        std::istringstream fields(line);
        for (auto& column : columns) fields >> column.emplace_back();
    }
    return columns;
}

// A hundred samples are one period, of any phase.
void expectSine(const std::vector<double>& values) {
    ASSERT_EQ(values.size(), 2500u);
    const double phase = std::atan2(values[0], values[25]);
    for (std::size_t i = 0; i < values.size(); ++i)
        ASSERT_NEAR(values[i], 1.5 * std::sin(phase + std::numbers::pi * static_cast<double>(i) / 50), kTwoCodes) << i;
}

TEST(Scope, ARecordHasEachInputInItsColumn) {
    const auto both = readTable("scopeCh0 scopeCh1" + kRecord, "time,scopeCh0,scopeCh1");
    expectSine(both[1]);
    for (std::size_t i = 0; i < both[0].size(); ++i) {
        ASSERT_NEAR(both[0][i], 1e-6 * static_cast<double>(i), 1e-9);
        ASSERT_NEAR(both[2][i], 0.5, kTwoCodes);
    }
    const auto swapped = readTable("scopeCh1 scopeCh0" + kRecord, "time,scopeCh1,scopeCh0");
    expectSine(swapped[2]);
    EXPECT_EQ(swapped[1], both[2]);
    EXPECT_EQ(readTable("scopeCh1" + kRecord, "time,scopeCh1")[1], both[2]);
}

TEST(Scope, TheTriggerLiesBehindThePretriggerSamples) {
    const auto sine = readTable("scopeCh0" + kRecord + kTrigger + "1", "time,scopeCh0")[1];
    expectSine(sine);
    EXPECT_LT(sine.at(98), 1.0);
    EXPECT_GT(sine.at(101), 1.0);
}

TEST(Scope, ItShowsTheGeneratorOfItsBoard) {
    const auto sine = readTable("scopeCh0 --rate 1e5 --samples 200 --output fgen=1000 --set fgen:generatorAmplitude=2 "
                                "--input scopeCh0=fgen --csv",
                                "time,scopeCh0")[1];
    ASSERT_EQ(sine.size(), 200u);
    EXPECT_NEAR(std::ranges::max(sine), 2.0, 0.05);
    for (std::size_t i = 0; i < 150; ++i) ASSERT_NEAR(sine[i + 50], -sine[i], 0.05) << i;
}

TEST(Scope, RateAndLengthHaveDefaults) {
    const auto times = readTable("scopeCh0" + kSignals, "time,scopeCh0")[0];
    ASSERT_EQ(times.size(), 1024u);
    EXPECT_NEAR(times.back(), 1023e-8, 1e-9);
    EXPECT_EQ(
        count(run("read 0x73E7 scopeCh0 --rate 7e6 --show sampleClockRate").output, "sampleClockRate = 7142857.14\n"),
        1);
}

TEST(Scope, WhatTheScopeCannotDoIsRefused) {
    const std::tuple<std::string, const char*, const char*> cases[]{
        {"--rate 2e8", "-200077", "at most 100000000"},
        {"--samples 16385", "-200077", "at most 16384"},
        {"ai0", "-200106", "different instruments"},
        {"--limits -30,30", "-200579", "scopeCh0"},
        {"--set scopeCh0:channelEnabled=0", "-200077", "channelEnabled"},
        {kRecord + kTrigger + "3", "-200422", "5154"}};
    for (const auto& [words, code, advice] : cases) {
        const tOutcome outcome = run("read 0x73E7 scopeCh0 " + words + " 2>&1");
        EXPECT_NE(outcome.exitCode, 0);
        EXPECT_EQ(count(outcome.output, code), 1) << outcome.output;
        EXPECT_GE(count(outcome.output, advice), 1) << outcome.output;
    }
}

}

// `calibrate` on the lab boards.
#include "tests/host/program.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

void expectCorrected(const std::string& output, const std::string& name, double tolerance) {
    const std::size_t place = output.find(name + ": ");
    ASSERT_NE(place, std::string::npos) << name << " in " << output;
    double expected = 0, before = 0, after = 0;
    ASSERT_EQ(
        std::sscanf(&output[place + name.size()], ": expected %lf, before %lf, after %lf", &expected, &before, &after),
        3);
    EXPECT_GT(std::abs(before - expected), tolerance) << name;
    EXPECT_LT(std::abs(after - expected), tolerance) << name;
}

TEST(HostProgram, CalibratesTheLabBoards) {
    for (const std::string words : {"0x73A6", "0x73E7", "0x7362 --external 7"}) {
        SCOPED_TRACE(words);
        const auto [exitCode, output] = run("calibrate " + words + " 2>&1");
        EXPECT_EQ(exitCode, 0);
        for (const char* name : {"ai0 -10..10 V", "ao1"}) expectCorrected(output, name, 0.002);
        for (const char* name : {"sine amplitude", "sine offset", "square amplitude", "square offset"})
            expectCorrected(output, std::string("fgen ") + name, 0.03);
        expectCorrected(output, "fgen duty cycle", 0.02);
        if (words == "0x73E7") expectCorrected(output, "scopeCh1", 0.003);
        if (!words.ends_with(" 7")) continue;
        expectCorrected(output, "dmm volts", 0.005);
        expectCorrected(output, "dmm ohms", 0.47);
        for (const char* name : {"vpsPos", "vpsNeg"}) expectCorrected(output, name, 0.02);
    }
}

}

// What a simulated board's converters make of voltages when the board is not perfect. Calibrations find these errors.

#include "simulation/computer.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>

namespace {

using namespace nSimulation;

constexpr u32 kFirstInput = 0, kGround = nBoards::nTerminal::ground, kReferenceSource = nBoards::nTerminal::reference;
constexpr tSIRange kTenVolts{{-10, 0, 1}, {10, 0, 1}};

TEST(AnalogModel, ShowsTheErrorsOfItsBoard) {
    tComputer computer;
    tAnalogModel& analog = computer.plug({.productID = 0x70AF}).getAnalog();
    analog.drive(kFirstInput, constant(5.0));
    analog.setOutput(1, 8192);

    struct {
        tAnalogErrors errors;
        i32 input, reference;
        double output;
    } const cases[]{
        {{}, 16384, 16384, 2.5},
        {{.input = {1.01, 0.0}}, 16548, 16548, 2.5},
        {{.input = {1.0, -0.01}}, 16351, 16351, 2.5},
        {{.outputs = {{{}, {0.98, 0.02}}}}, 16384, 16384, 2.47},
        {{.reference = 0.05}, 16384, 16548, 2.5},
    };
    for (const auto& [errors, input, reference, output] : cases) {
        analog.setErrors(errors);
        EXPECT_EQ(analog.convert(kFirstInput, kGround, kTenVolts), input);
        EXPECT_EQ(analog.convert(kReferenceSource, kGround, kTenVolts), reference);
        EXPECT_DOUBLE_EQ(analog.getOutput(1), output);
    }
}

// The signal rests at 3 V for a second after it is connected, and at 1 V when it is looked at.
TEST(AnalogModel, ACCouplingTakesOffTheMeanThatBeginsWithTheConnection) {
    for (const u32 productID : {0x70AF, 0x70B4}) {
        tVirtualClock clock;
        tComputer computer;
        tAnalogModel& analog = computer.plug({.productID = productID}).getAnalog();
        clock.sleep(5'000'000'000);
        analog.drive(kFirstInput, [](double time) { return time < 5 ? 9.0 : time < 6 ? 3.0 : 1.0; });
        EXPECT_NEAR(analog.getVolts(kFirstInput, kGround, toBoardTime(7.0), true), 1.0 - 3.0, 1e-9) << productID;
    }
}

}

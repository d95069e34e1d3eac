// What a simulated board's converters make of voltages when the board is not perfect. Calibrations find these errors.

#include "simulation/computer.h"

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

}

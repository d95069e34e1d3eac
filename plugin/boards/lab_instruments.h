#pragma once
// The function generator and the power supply of the lab boards, and the cartridge in which their multimeter sits.

#include "framework/types.h"

#include <array>
#include <string_view>

namespace nBoards {

// A quantity that a DAC sets.
struct tGeneratorDAC {
    u32 bits;
    double lowest, highest;
};

struct tGeneratorParameters {
    tGeneratorDAC amplitude, offset, dutyCycle; // volts, volts, share of a period
    u32 accumulatorBits;
    u32 clock;                                              // Hz, of the phase accumulator
    double fastestSine, fastestTriangle, fastestSquareWave; // Hz

    constexpr double getCodesPerHertz() const { return static_cast<double>(u64{1} << accumulatorBits) / clock; }
};

struct tSupplyParameters {
    u32 bits;
    u32 rawDataWidth;       // bytes of a code in the transfer frame
    double lowest, highest; // volts, of the positive output; those of the negative one are their mirror image
};

// The polarity of a supply's channel.
constexpr u32 kPositivePolarity = 1, kNegativePolarity = 2;
// The numbers of the supplies in the identifiers of their supervisors.
constexpr u32 kNegativeSupervisor = 0, kPositiveSupervisor = 1;

struct tCartridge {
    std::array<u32, 4> controllerWords;
    i32 number; // in the identifiers of its primitives
    std::string_view firmware;
    std::string_view miscSupervisorClass, processorSupervisorClass, spiSupervisorClass;
};

// clang-format off
inline constexpr tGeneratorParameters kLabGenerator{
    .amplitude = {10, 0.0, 5.0}, .offset = {10, -5.0, 5.0}, .dutyCycle = {10, 0.0, 1.0},
    .accumulatorBits = 28, .clock = 50'000'000,
    .fastestSine = 5e6, .fastestTriangle = 1e6, .fastestSquareWave = 1e6};

inline constexpr tSupplyParameters kLabSupply{.bits = 10, .rawDataWidth = 2, .lowest = 0.0, .highest = 12.5};

inline constexpr tCartridge kLabCartridge{
    .controllerWords          = {0xA2, 0, 0, 0x1C0},
    .number                   = 0,
    .firmware                 = "dmm",
    .miscSupervisorClass      = "nZVQLR100::tBROVOCartridgeMiscSupervisor",
    .processorSupervisorClass = "nZVQLR100::tBROVOCartridgeProcessorSupervisor",
    .spiSupervisorClass       = "nZVQLR100::tBROVOCartridgeSPISupervisor"};
// clang-format on

}

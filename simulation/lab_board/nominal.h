#pragma once
// What the instruments of a perfect lab board make of their codes.

#include "framework/types.h"

namespace nSimulation {

struct tNominalLine {
    double offset, gain;
};

// For the generator, code = offset + gain * value.
constexpr tNominalLine kAmplitudeCodes{20.4, 159.8}, kOffsetCodes{512.0, -100.0}, kDutyCycleCodes{1023.0, -1023.0};

// For the supplies, volts = offset + gain * code. They stand by the number of their supervisor, the negative one first.
constexpr tNominalLine kSupplyVolts[]{{-12.7875, 0.0125}, {0.0, 0.0125}};

constexpr u32 kHighestInstrumentCode = 1023;    // of generator and supplies
constexpr double kMultimeterZeroCode = 1 << 23; // its codes run from minus to plus the maximum of the range
constexpr double kMultimeterInputOhms = 1e7;

}

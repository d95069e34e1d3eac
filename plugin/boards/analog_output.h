#pragma once
// What a board's analog output can do.

#include "framework/types.h"

#include <span>

namespace nBoards {

struct tAnalogOutput {
    std::span<const double> references, offsets; // volts, ascending
    double lowest = -10.0, highest = 10.0;       // volts, or amperes
    bool isCurrent = false;                      // puts out currents, never negative ones
    double externalReference = 0.0;              // volts that a terminal may give in place of a reference, both ways
    u32 fifoSamples = 8191;
    u32 smallestDivisor = 2;   // of the timebase; 0 when the output has no clock
    u32 shortestInterval = 24; // between updates, in ticks of the timebase

    constexpr bool hasClock() const { return smallestDivisor != 0; }
};

// The same on every board.
constexpr u32 kOutputBits = 16, kOutputSampleBytes = 2;
constexpr u32 kLargestOutputDivisor = 4294967295;

}

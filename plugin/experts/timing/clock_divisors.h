#pragma once
// How the rate of a clock becomes a timebase and a whole number that divides it.

#include "plugin/support/f64k.h"
#include "plugin/support/rounding.h"

#include <span>

namespace nZVQLX100 {

// A list of timebases, each given by its divisor of the master clock, in ascending order.
using tTimebaseDivisors = std::span<const u32>;

// The timebases from which a clock can get the rate when it divides them by a number within the limits. When none will
// do, the one that comes closest; any of them will do for a rate that is not known. Empty only when the list is.
tTimebaseDivisors findTimebases(tTimebaseDivisors all, const f64k& masterRate, const f64k& rate, double smallestDivisor,
                                double largestDivisor);

struct tDivisorLimits {
    u32 smallest = 1, largest = 0xFFFFFFFF;
    u32 (*round)(double) = saturateToU32;
    // For clocks that count in groups: the divisor is a multiple of the step, if that is not 0. Its factor is one of
    // the list, which is in ascending order, or any number when the list is empty.
    u32 step = 0;
    std::span<const u32> factors = {};
};

struct tDivisor {
    enum class tFit { inside, belowSmallest, aboveLargest };

    u32 value;
    tFit fit;   // whether the request was within the limits; if not, the value is the limit
    u32 factor; // of the step
};

// Chooses the divisor for a ratio, which is the timebase's rate over that of the clock.
tDivisor chooseDivisor(double ratio, const tDivisorLimits& limits);

}

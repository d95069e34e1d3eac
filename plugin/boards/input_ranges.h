#pragma once
// The ranges of the analog inputs. Their order is that of the calibration constants in a board's memory.

#include "framework/values/si_range.h"

namespace nBoards {

constexpr tSIRange bothWays(i32 mantissa, i16 exponent = 0, u16 unit = kVolts) {
    return {{-mantissa, exponent, unit}, {mantissa, exponent, unit}};
}

inline constexpr tSIRange k10V = bothWays(10), k5V = bothWays(5), k2V = bothWays(2), k1V = bothWays(1),
                          k500mV = bothWays(500, -3), k200mV = bothWays(200, -3), k100mV = bothWays(100, -3);

inline constexpr tSIRange kSevenRanges[]{k10V, k5V, k2V, k1V, k500mV, k200mV, k100mV}, //
    kFourRanges[]{k10V, k5V, k1V, k200mV},                                             //
    kThreeRanges[]{k5V, k1V, k200mV};

// The ranges for a current through a board's own shunt resistor.
inline constexpr tSIRange kCurrentRanges[]{bothWays(1, 0, kAmperes), bothWays(25, -3, kAmperes),
                                           bothWays(20, -3, kAmperes)};

}

#pragma once
// The dates of calibrations: whole seconds since the first moment of 1904 (UTC), as the framework's absolute time
// counts.

#include "framework/platform/fixed_time.h"

#include <limits>

constexpr i64 kSecondsFrom1904To1970 = 2'082'844'800;

// The platform's clock counts from 1970.
constexpr tFixedTime toAbsoluteTime(const tFixedTime& platformTime) {
    return {platformTime.seconds + kSecondsFrom1904To1970, platformTime.fraction};
}

constexpr tFixedTime kLatestDate{std::numeric_limits<i64>::max(), 0}, kEarliestDate{std::numeric_limits<i64>::min(), 0};

// Rounds in place, ties to even, whatever the status holds. Raises kDoesNotFit when the result lies outside the bounds
// or has lost its sign, as -0.25 s does; the value is rounded all the same.
void roundTimeToWholeSeconds(const tFixedTime& upper, const tFixedTime& lower, tFixedTime& value, i32& status);

u64 currentCalibrationDate();

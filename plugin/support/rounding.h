#pragma once
// From floating point to whole numbers that hardware takes: what is too large becomes the largest one, never a small
// one.

#include "framework/status/status.h"
#include "plugin/support/tolerant_value.h"

#include <cmath>
#include <limits>

// Rounds down. What is below zero or not a number becomes 0.
inline u32 saturateToU32(double value) {
    constexpr u32 largest = std::numeric_limits<u32>::max();
    if (!(value > 0.0)) return 0;
    return value > largest ? largest : static_cast<u32>(value);
}
// Rounds halves up.
inline u32 roundToU32(double value) { return saturateToU32(value + 0.5); }
inline u32 ceilToU32(double value) { return saturateToU32(std::ceil(value)); }
inline u32 floorWithToleranceToU32(const tTolerantValue& value) { return saturateToU32(value.value + value.tolerance); }

// Rounds halves up. Raises kDigitizerFault when the value is below zero or not a number.
inline u64 roundToUInt64(double value, tStatus2& status, std::source_location where = std::source_location::current()) {
    if (status.isFatal()) return 0;
    if (!(value >= 0.0)) {
        raise(status, kDigitizerFault, where);
        return 0;
    }
    const double rounded = std::round(value);
    return rounded < 0x1p64 ? static_cast<u64>(rounded) : std::numeric_limits<u64>::max();
}

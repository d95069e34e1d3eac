#pragma once
// The units in which times travel between libraries, and conversion between any two of them.

#include "framework/status/status.h"

#include <limits>

enum class tTimerTimeUnit : u32 { picoseconds, nanoseconds, microseconds, milliseconds, seconds, minutes, hours };

// Rounds down to a coarser unit. A time that is too long for a finer unit becomes the longest there is.
constexpr u64 convertTimerUnits(u64 time, tTimerTimeUnit from, tTimerTimeUnit to) {
    constexpr u64 picoseconds[] = {
        1, 1'000, 1'000'000, 1'000'000'000, 1'000'000'000'000, 60'000'000'000'000, 3'600'000'000'000'000};
    const u64 fromSize = picoseconds[static_cast<u32>(from)], toSize = picoseconds[static_cast<u32>(to)];
    if (from <= to) return time / (toSize / fromSize);
    constexpr u64 longest = std::numeric_limits<u64>::max();
    const u64 factor = fromSize / toSize;
    return time > longest / factor ? longest : time * factor;
}

// This overload is for callers with a status. It returns 0 when the status holds an error and the units differ.
inline u64 convertTimerUnits(u64 time, tTimerTimeUnit from, tTimerTimeUnit to, const tStatus2& status) {
    return status.isFatal() && from != to ? 0 : convertTimerUnits(time, from, to);
}

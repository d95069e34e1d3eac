#pragma once
// The system counts seconds from 1970, the framework's timestamps from 1904.

#include "framework/calibration/calibration_date.h"

enum class tEpochShift : u32 { from1904To1970 = 0, from1970To1904 = 1 };

// An overflow gives kDoesNotFit and leaves the wrapped value.
inline void shiftTimestampEpoch(tEpochShift mode, tFixedTime& timestamp, i32& status) {
    const i64 offset = mode == tEpochShift::from1970To1904 ? kSecondsFrom1904To1970 : -kSecondsFrom1904To1970;
    if (__builtin_add_overflow(timestamp.seconds, offset, &timestamp.seconds)) mergeCode(status, kDoesNotFit);
}

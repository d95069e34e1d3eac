#include "framework/calibration/calibration_date.h"

#include "framework/platform/clock.h"
#include "framework/status/codes.h"

void roundTimeToWholeSeconds(const tFixedTime& upper, const tFixedTime& lower, tFixedTime& value, i32& status) {
    constexpr u64 half = u64{1} << 63;
    const bool wasNegative = value.seconds < 0;
    // The seconds are rounded down on both sides of zero, so one rule serves both.
    const bool isUp = value.fraction > half || (value.fraction == half && value.seconds % 2 != 0);
    value = tFixedTime{value.seconds, 0} + tFixedTime{isUp, 0};
    if (wasNegative != (value.seconds < 0) || value > upper || value < lower) mergeCode(status, kDoesNotFit);
}

u64 currentCalibrationDate() {
    tFixedTime now = toAbsoluteTime(getClock().getTime());
    i32 dropped = 0;
    roundTimeToWholeSeconds(kLatestDate, kEarliestDate, now, dropped);
    return static_cast<u64>(now.seconds);
}

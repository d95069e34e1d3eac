#pragma once
// From the level of an analog trigger to the two thresholds of its comparators.

#include "plugin/digitizer/builders/conversions.h"

namespace nZVHSDE4QLR100 {

// The thresholds are in volts.
struct tThresholds {
    double low = 0.0, high = 0.0;
};

// The levels that the trigger's source can have. NaN counts as both below and above them.
struct tTriggerLimits {
    double lower, upper;

    bool isBelow(double level) const { return std::isnan(level) || valueApproxLess(level, {lower}); }
    bool isAbove(double level) const { return valueApproxGreater(level, {upper}); }
};

// The magnitude of a complex sample reaches from 0 to a corner of the range.
inline tTriggerLimits computeTriggerLimits(double range, double offset, bool ofMagnitude) {
    if (!ofMagnitude) return {offset - 0.5 * range, offset + 0.5 * range};
    return {0.0, 0.5 * std::sqrt(range * range + range * range) + std::sqrt(offset * offset + offset * offset)};
}

// One threshold is the level. The signal arms the trigger at the other one, which it has to pass first.
inline tThresholds placeThresholds(double level, double hysteresis, bool isRising) {
    return isRising ? tThresholds{level - hysteresis, level} : tThresholds{level, level + hysteresis};
}

// A hysteresis that the user has not asked for shrinks near the limits.
inline tThresholds placeThresholdsWithin(tTriggerLimits limits, double level, double hysteresis, bool isRising) {
    const tThresholds placed = placeThresholds(level, hysteresis, isRising);
    return {std::max(placed.low, std::min(limits.lower, level)), std::min(placed.high, std::max(limits.upper, level))};
}

// A threshold as a sample code, counted from the middle of the range. A threshold below the middle wraps around as an
// unsigned word.
inline u32 computeSampleCode(double level, double range, double offset, u32 maxSampleCode, bool ofMagnitude) {
    if (ofMagnitude) return computeSampleCode(level * level, range * range, offset * offset, maxSampleCode, false);
    return static_cast<u32>(roundTo<i64>(maxSampleCode * (level - offset) / range));
}

}

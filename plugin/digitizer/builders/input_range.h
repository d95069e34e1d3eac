#pragma once
// From a channel's limits to its input range and the code of its offset DAC.

#include "plugin/digitizer/graph/verification_utilities.h"

#include <algorithm>

namespace nZVHSDE4QLR100 {

// The limits are in volts, ahead of the attenuation.
struct tInputLimits {
    double lower, upper;

    double getCenter() const { return (upper + lower) * 0.5; }
    tInputLimits withSpan(double span) const { return {getCenter() - span * 0.5, getCenter() + span * 0.5}; }
    bool holds(tInputLimits other) const { return lower <= other.lower && other.upper <= upper; }
    tInputLimits cutTo(tInputLimits other) const {
        return {std::max(lower, other.lower), std::min(upper, other.upper)};
    }
};

struct tInputRange {
    u32 index;
    tInputLimits limits; // around the same center, as far as the window reaches
};

// The smallest of the ranges that holds the span of the limits; nothing when none does.
inline std::optional<tInputRange> chooseInputRange(tInputLimits requested, double attenuation,
                                                   std::span<const double> ranges) {
    const auto index = findFirstNotBelow((requested.upper - requested.lower) / attenuation, ranges, 1e-12);
    if (!index) return std::nullopt;
    return tInputRange{*index, requested.withSpan(ranges[*index] * attenuation)};
}

// The window of an input: the levels of its lowest and its highest sample code.
inline tInputLimits computeWindow(double calibratedRange, double calibratedOffset, u32 maxSampleCode) {
    const double lower = calibratedOffset - calibratedRange * 0.5;
    return {lower, lower + calibratedRange * maxSampleCode / (maxSampleCode + 1.0)};
}

// The DAC is calibrated in one reference range for each position of the attenuator.
struct tOffsetConstants {
    float actualOffset;   // at the reference code
    float offsetDacRange; // the codes that move the offset through the reference range
    float actualRange, referenceRange;
    u32 referenceCode;
};

}

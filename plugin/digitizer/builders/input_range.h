#pragma once
// From a channel's limits to its input range and the code of its offset DAC.

#include "plugin/digitizer/graph/verification_utilities.h"

namespace nZVHSDE4QLR100 {

// The limits are in volts, ahead of the attenuation.
struct tInputLimits {
    double lower, upper;

    double getCenter() const { return (upper + lower) * 0.5; }
};

struct tInputRange {
    u32 index;
    tInputLimits limits; // around the same center
};

// The smallest of the ranges that holds the span of the limits; nothing when none does.
inline std::optional<tInputRange> chooseInputRange(tInputLimits requested, double attenuation,
                                                   std::span<const double> ranges) {
    const auto index = findFirstNotBelow((requested.upper - requested.lower) / attenuation, ranges, 1e-12);
    if (!index) return std::nullopt;
    const double half = ranges[*index] * 0.5 * attenuation;
    return tInputRange{*index, {requested.getCenter() - half, requested.getCenter() + half}};
}

// The DAC is calibrated in one reference range for each position of the attenuator.
struct tOffsetConstants {
    float actualOffset;   // at the reference code
    float offsetDacRange; // the codes that move the offset through the reference range
    float actualRange, referenceRange;
    u32 referenceCode;
};

// Offset and range are in volts at the input. Nothing when the constants make no sense.
inline std::optional<tDacSetting> computeOffsetDacCode(double offset, double range, const tOffsetConstants& constants,
                                                       u32 codeCount, bool isInverted) {
    if (range == 0.0) return std::nullopt;
    const float ratio = constants.referenceRange / constants.actualRange, codeSpan = constants.offsetDacRange / ratio;
    const auto setting = computeDacCodeForLevel(offset, {.referenceLevel = constants.actualOffset,
                                                         .levelSpan = range,
                                                         .referenceCode = constants.referenceCode,
                                                         .codeSpan = codeSpan,
                                                         .maxCode = static_cast<i32>(codeCount - 1),
                                                         .invertedSlope = isInverted,
                                                         .zeroGuard = codeSpan * 0.5 + constants.referenceCode});
    return setting && std::isfinite(setting->actualLevel) ? setting : std::nullopt;
}

}

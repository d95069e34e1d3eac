#pragma once
// From the doubles of attributes to the signed words of the settings. Every conversion saturates, and takes what is not
// a number for 0.

#include "plugin/digitizer/graph/verification_utilities.h"
#include "plugin/settings/fields/digitizer/signed_sample_count.h"
#include "plugin/support/rounding.h"

namespace nZVHSDE4QLR100 {

// Truncates toward zero.
template <std::signed_integral T> T truncateTo(double value) {
    using tLimits = std::numeric_limits<T>;
    if (std::isnan(value)) return 0;
    if (value <= static_cast<double>(tLimits::min())) return tLimits::min();
    return value >= static_cast<double>(tLimits::max()) ? tLimits::max() : static_cast<T>(value);
}

// Halves go away from zero.
template <std::signed_integral T> T roundTo(double value) { return truncateTo<T>(value + (value < 0.0 ? -0.5 : 0.5)); }

// Converts a delay to whole periods of a clock; a negative delay has 31 bits. Raises kDigitizerInternal for NaN.
inline nZVHSDR4QLR100::signedSampleCount toSampleCount(double seconds, double period, tStatus2& status) {
    const double samples = seconds / period;
    if (samples < 0.0) return nZVHSDR4QLR100::signedSampleCount::of(roundTo<i32>(samples));
    return {.magnitude = nearestUnsigned64(samples, status)};
}

}

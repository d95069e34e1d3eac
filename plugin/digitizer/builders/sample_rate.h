#pragma once
// The divisor that makes a sample rate of the onboard timebase.

#include "plugin/digitizer/graph/approx_value.h"
#include "plugin/support/rounding.h"

#include <optional>

namespace nZVHSDE4QLR100 {

// Chooses the divisor for the lowest rate that is not below the requested one. Returns nothing when the requested rate
// is not above 0, or is above that of the timebase.
inline std::optional<u32> chooseTimebaseDivisor(double requestedRate, double timebaseRate, u32 largestDivisor) {
    if (!(requestedRate > 0.0) || requestedRate - timebaseRate > 1e-12) return std::nullopt;
    const double lowestRate = timebaseRate / largestDivisor;
    double divisor = std::floor(timebaseRate / requestedRate + 1e-12);
    // The rounding error of a large quotient exceeds that tolerance.
    if (timebaseRate / (divisor + 1.0) >= requestedRate) ++divisor;
    double rate = timebaseRate / divisor;
    if (approxGreaterPair({lowestRate}, {rate})) rate = lowestRate;
    return std::max(roundToU32(timebaseRate / rate), 1u);
}

}

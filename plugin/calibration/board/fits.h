#pragma once
// The arithmetic of a board's calibration: cubics, the linearity table and the setting of the PWM.

#include "framework/calibration/analysis.h"
#include "plugin/calibration/runtime/raw_samples.h"

#include <optional>

namespace nZVQLR100 {

constexpr std::size_t kLinearityPoints = 29;
using tLinearityPoints = std::array<double, kLinearityPoints>;

// The degree is 3 at most; the terms above it are 0.
tCubic fitPolynomial(const tLinearityPoints& x, const tLinearityPoints& y, std::size_t degree);

// The codes that a converter gave at some voltages, and those that a perfectly linear one would have given.
struct tLinearityTable {
    tLinearityPoints measured{}, ideal{};
};

// Interpolates, and shifts what lies beyond an end as that end is shifted. Empty for a reading that has no place in the
// table.
std::optional<double> applyLinearityTable(const tLinearityTable& table, double reading);

struct tPWMSetting {
    u32 period, word; // in ticks, and for the PWM's manager
    double ratio;     // the ratio that whole ticks give
};

tPWMSetting getPWMSetting(double hertz, double dutyPercent);

}

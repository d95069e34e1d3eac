#pragma once
// How levels in volts become the settings of the comparator behind analog triggers. A converter makes its levels, in
// equal steps over a range of voltages.

#include "framework/attributes/catalogue/triggers.h"
#include "plugin/settings/fields/analog_trigger.h"
#include "plugin/support/f64k.h"
#include "plugin/support/limits.h"

namespace nZVQLX100 {

// The level that comes nearest to a voltage, among those that the converter can make.
struct tComparatorLevel {
    u32 code;
    double volts;
};
tComparatorLevel getNearestLevel(double volts, const f64kRange& range, tStatus2& status);

// The last level lies one step below the end of the range.
tLimits getReachedVolts(const f64kRange& range, tStatus2& status);

struct tComparison {
    i32 mode = nZVQLR100::tComparatorMode::kNone;
    u32 firstLevel = 0, secondLevel = 0;

    friend bool operator==(const tComparison&, const tComparison&) = default;
};

// Two different levels make a hysteresis: the comparator fires at the one, and again only after the signal was back at
// the other.
constexpr tComparison compareWithLevel(tActiveLevel active, u32 level, u32 hysteresisLevel) {
    using tMode = nZVQLR100::tComparatorMode;
    const bool hasHysteresis = level != hysteresisLevel;
    if (active == tActiveLevel::above)
        return {hasHysteresis ? tMode::kAboveWithHysteresis : tMode::kAbove, level, hysteresisLevel};
    return {hasHysteresis ? tMode::kBelowWithHysteresis : tMode::kBelow, hysteresisLevel, level};
}
constexpr tComparison compareWithWindow(u32 top, u32 bottom) {
    return {nZVQLR100::tComparatorMode::kInsideWindow, top, bottom};
}

}

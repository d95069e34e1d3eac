#include "framework/values/si_range.h"

#include <cmath>

bool rangeContains(const tSIRange& range, double value) {
    constexpr double tolerance = 1e-7;
    const double low = siValueToDouble(range.minimum), high = siValueToDouble(range.maximum);
    return (value >= low || std::abs(value - low) < tolerance) && (value <= high || std::abs(value - high) < tolerance);
}

double rangeUsageRatio(double low, double high, i32 unit, const tSIRange& range, tStatus2& status) {
    const auto isOfUnit = [unit](const tSIValue& value) { return static_cast<i16>(value.unit) == unit; };
    if (status.isFatal() || !isOfUnit(range.minimum) || !isOfUnit(range.maximum)) return 0.0;
    if (!rangeContains(range, low) || !rangeContains(range, high)) return 0.0;
    const double width = siValueToDouble(range.maximum) - siValueToDouble(range.minimum);
    if (high < low || width < 0.0) {
        raise(status, kUndefined);
        return 0.0;
    }
    return width > 0.0 ? (high - low) / width : 0.0;
}

bool tRangeUsage::compareRangeUsage(const tSIRange& first, const tSIRange& second) const {
    const auto ratio = [this](const tSIRange& range) {
        tStatus2 status;
        return rangeUsageRatio(low, high, unit, range, status);
    };
    return ratio(first) < ratio(second);
}

bool tRangeUsage::rangeSortOrder(const tSIRange& first, const tSIRange& second) const {
    const bool firstIsNegative = first.minimum.mantissa < 0, secondIsNegative = second.minimum.mantissa < 0;
    return firstIsNegative != secondIsNegative ? firstIsNegative : compareRangeUsage(first, second);
}

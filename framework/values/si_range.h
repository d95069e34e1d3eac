#pragma once
// Ranges of engineering values, and how to pick the one that suits a signal best.

#include "framework/values/si_value.h"

struct tSIRange {
    tSIValue minimum, maximum;

    template <class List> void external(List& list) { list(minimum, maximum); }
};

bool siRangesEqual(const tSIRange& first, const tSIRange& second, tStatus2& status);

// Whether a value lies in the range, up to 1e-7 of the unit beyond its ends.
bool rangeContains(const tSIRange& range, double value);

// The share of the range that the interval takes; 0 when the interval does not lie in it or the unit is another one.
// Raises kUndefined when the ends of the interval or of the range are the wrong way round. The unit is a tag read as a
// signed number.
double rangeUsageRatio(double low, double high, i32 unit, const tSIRange& range, tStatus2& status);

// Sorts ranges by how well they suit an interval. Both functions are orderings for std::stable_sort.
struct tRangeUsage {
    double low = 0.0, high = 0.0;
    i32 unit = kVolts;

    // Ranges that do not hold the interval come first, then the widest one that does.
    bool compareRangeUsage(const tSIRange& first, const tSIRange& second) const;
    // Ranges that reach below zero come first; otherwise the order is that of compareRangeUsage.
    bool rangeSortOrder(const tSIRange& first, const tSIRange& second) const;
};

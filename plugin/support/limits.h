#pragma once
// Two numbers between which a value has to lie, both included.

#include "plugin/support/tolerant_value.h"

struct tLimits {
    double low, high;

    // NaN is never within the limits.
    bool contain(double value, double tolerance = 0.0) const {
        const tTolerantValue tolerant{value, tolerance};
        return tolerant.isGreaterOrEqual(low) && tolerant.isLessOrEqual(high);
    }
};

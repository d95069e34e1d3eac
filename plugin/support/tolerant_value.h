#pragma once
// A rate or a limit with the tolerance within which another number still counts as the same.

#include <algorithm>
#include <cmath>

// Two such values are compared with the smaller of their tolerances. Values that differ by exactly the tolerance are
// different. NaN differs from everything, and is neither less nor greater.
struct tTolerantValue {
    double value = 0.0;
    double tolerance = 1e-7;

    bool equals(double other) const { return value == other || std::abs(value - other) < tolerance; }
    bool differs(double other) const { return !equals(other); }
    bool isLess(double other) const { return value < other && differs(other); }
    bool isGreater(double other) const { return value > other && differs(other); }
    bool isLessOrEqual(double other) const { return value < other || equals(other); }
    bool isGreaterOrEqual(double other) const { return value > other || equals(other); }

    bool differs(const tTolerantValue& other) const { return within(other).differs(other.value); }
    bool isLess(const tTolerantValue& other) const { return within(other).isLess(other.value); }
    bool isGreater(const tTolerantValue& other) const { return within(other).isGreater(other.value); }

  private:
    tTolerantValue within(const tTolerantValue& other) const { return {value, std::min(tolerance, other.tolerance)}; }
};

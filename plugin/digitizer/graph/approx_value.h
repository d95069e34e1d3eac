#pragma once
// Comparisons of doubles within a tolerance that is relative to the left operand. NaN compares as greater.

#include <algorithm>
#include <cmath>

namespace nZVHSDE4QLR100 {

struct tApproxValue {
    double value = 0.0;
    double tolerance = 1e-13;
};

// Returns -1, 0 or +1. The tolerance is absolute when the left operand is 0; a difference equal to it is outside it.
inline int approxCompare(double left, double right, double tolerance) {
    if (left == right) return 0;
    const double difference = left == 0.0 ? std::abs(right) : std::abs(left - right) / std::abs(left);
    if (tolerance > difference) return 0;
    return right > left ? -1 : 1;
}

// Compares with the smaller of the two tolerances.
inline int approxCompare(const tApproxValue& left, const tApproxValue& right) {
    return approxCompare(left.value, right.value, std::min(left.tolerance, right.tolerance));
}

inline bool valueApproxLess(double x, const tApproxValue& r) { return approxCompare(x, r.value, r.tolerance) < 0; }
inline bool valueApproxGreater(double x, const tApproxValue& r) { return approxCompare(x, r.value, r.tolerance) > 0; }
inline bool approxEqualToValue(const tApproxValue& r, double x) { return approxCompare(r.value, x, r.tolerance) == 0; }
inline bool approxEqualPair(const tApproxValue& a, const tApproxValue& b) { return approxCompare(a, b) == 0; }
inline bool approxLessPair(const tApproxValue& a, const tApproxValue& b) { return approxCompare(a, b) < 0; }
inline bool approxGreaterPair(const tApproxValue& a, const tApproxValue& b) { return approxCompare(a, b) > 0; }

}

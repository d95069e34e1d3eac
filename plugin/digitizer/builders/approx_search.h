#pragma once
// Searches and comparisons with a value that brings its own tolerance.

#include "plugin/digitizer/graph/approx_value.h"

#include <span>

namespace nZVHSDE4QLR100 {

// The first entry that equals the key, or null.
inline const tApproxValue* findApproxEqualEntry(std::span<const tApproxValue> list, const tApproxValue& key) {
    for (const tApproxValue& entry : list)
        if (approxEqualPair(entry, key)) return &entry;
    return nullptr;
}

// The reference is the left operand, and so sets the scale.
inline bool approxLessThanValue(const tApproxValue& r, double x) { return approxCompare(r.value, x, r.tolerance) < 0; }
inline bool approxGreaterThanValue(const tApproxValue& r, double x) {
    return approxCompare(r.value, x, r.tolerance) > 0;
}

}

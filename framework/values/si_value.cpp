#include "framework/values/si_value.h"

#include "framework/values/si_range.h"

namespace {

// Brings the value with the larger exponent down; false when that is not possible.
bool lower(tSIValue& value, i16 exponent) {
    const int distance = value.exponent - exponent;
    if (distance % 3 != 0) return false;
    i64 mantissa = value.mantissa;
    for (int left = distance; left > 0 && mantissa != 0; left -= 3) {
        mantissa *= 1000;
        if (mantissa != static_cast<i32>(mantissa)) return false;
    }
    value.mantissa = static_cast<i32>(mantissa);
    value.exponent = exponent;
    return true;
}

bool valuesEqual(tSIValue first, tSIValue second, tStatus2& status) {
    if (first.unit != second.unit) return false;
    alignSIExponents(first, second, status);
    return status.isNotFatal() && first.mantissa == second.mantissa;
}

}

double siValueToDouble(const tSIValue& value) {
    switch (value.exponent) {
    case -15: return value.mantissa * 1e-15;
    case -12: return value.mantissa * 1e-12;
    case -9: return value.mantissa * 1e-9;
    case -6: return value.mantissa * 1e-6;
    case -3: return value.mantissa * 1e-3;
    case 3: return value.mantissa * 1e3;
    case 6: return value.mantissa * 1e6;
    default: return value.mantissa;
    }
}

void alignSIExponents(tSIValue& first, tSIValue& second, tStatus2& status) {
    if (status.isFatal()) return;
    tSIValue& higher = first.exponent > second.exponent ? first : second;
    const tSIValue& other = first.exponent > second.exponent ? second : first;
    if (first.unit != second.unit || !lower(higher, other.exponent)) raise(status, kUndefined);
}

bool scaledValuesEqual(const tSIValueOfKind& first, const tSIValueOfKind& second, tStatus2& status) {
    return first.kind == second.kind && valuesEqual(first.value, second.value, status);
}

bool siRangesEqual(const tSIRange& first, const tSIRange& second, tStatus2& status) {
    return valuesEqual(first.minimum, second.minimum, status) && valuesEqual(first.maximum, second.maximum, status);
}

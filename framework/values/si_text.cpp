#include "framework/values/si_text.h"

#include <cstdlib>

namespace {

const char* unitText(u16 unit) {
    constexpr const char* texts[]{"VV", "dB", "", "V", "A", "Vrms", "Arms", "ohm"}; // from -2 on
    const u16 index = static_cast<u16>(unit + 2);
    return index < std::size(texts) ? texts[index] : "You didn't update nPhysicalUnits::toString(), did you?";
}

const char* prefixText(i16 exponent) {
    constexpr const char* texts[]{"f", "p", "n", "u", "m", "", "k", "M"};
    const bool isKnown = exponent >= -15 && exponent <= 6 && exponent % 3 == 0;
    return isKnown ? texts[exponent / 3 + 5] : "You didn't update nSIPrefix::toString(), did you?";
}

}

std::string siValueToString(const tSIValue& value) {
    return (std::to_string(std::abs(i64{value.mantissa})) + prefixText(value.exponent) + unitText(value.unit))
        .substr(0, 15);
}

bool siValueIsNegative(tSIValue value, tStatus2& status) {
    tSIValue zero{0, 0, value.unit};
    alignSIExponents(value, zero, status);
    return value.mantissa < 0;
}

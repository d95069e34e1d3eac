#include "framework/platform/version.h"

std::string tSSVersion::toString() const {
    const auto number = [this](int shift, u32 mask) { return std::to_string(word >> shift & mask); };
    return number(24, 255) + '.' + number(20, 15) + '.' + number(16, 15) + "dabf"[word >> 14 & 3] + number(0, 0x3FFF);
}

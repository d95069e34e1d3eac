#pragma once
// Numbers as a user types them.

#include "framework/types.h"
#include "host/words.h"

#include <cmath>
#include <limits>

inline std::optional<double> findNumber(const std::string& word) {
    std::size_t end = 0;
    try {
        const double number = std::stod(word, &end);
        if (end == word.size() && std::isfinite(number)) return number;
    } catch (const std::logic_error&) {}
    return {};
}

inline double toNumber(const std::string& word) {
    if (const auto number = findNumber(word)) return *number;
    throw tUsageError("'" + word + "' is no number; expected: one like 2.5 or 1e6, without a unit");
}

// Hexadecimal ones begin with 0x. Empty when the type cannot hold the number.
template <class T> std::optional<T> findInteger(const std::string& word) {
    std::size_t end = 0;
    try {
        const long double number = std::stold(word, &end); // holds all 64 bits
        const bool fits = number >= std::numeric_limits<T>::min() && number <= std::numeric_limits<T>::max();
        if (end == word.size() && fits && number == std::floor(number)) return static_cast<T>(number);
    } catch (const std::logic_error&) {}
    return {};
}

inline u32 toInteger(const std::string& word) {
    if (const auto number = findInteger<u32>(word)) return *number;
    throw tUsageError("'" + word + "' is no whole number from 0 to 4294967295");
}

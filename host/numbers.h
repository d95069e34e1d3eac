#pragma once
// Numbers as a user types them.

#include "framework/types.h"
#include "host/words.h"

#include <cmath>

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
    throw tUsageError("'" + word + "' is no number");
}

// Hexadecimal ones begin with 0x.
inline u32 toInteger(const std::string& word) {
    const double number = toNumber(word);
    if (number < 0 || number > 0xFFFFFFFFu || number != static_cast<u32>(number))
        throw tUsageError("'" + word + "' is no whole number");
    return static_cast<u32>(number);
}

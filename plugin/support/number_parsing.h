#pragma once
// Numbers in settings and file names: "42", "0x2A", or with a base of its own, "2#101010".

#include "framework/types.h"

#include <algorithm>
#include <string_view>

// White space in front is skipped; whatever is no digit ends the number. No digits give 0, and too many wrap.
constexpr u32 parseUnsigned(std::string_view text) {
    const auto digitOf = [](char c) -> u32 {
        if (c >= '0' && c <= '9') return static_cast<u32>(c - '0');
        if (c >= 'a' && c <= 'z') return static_cast<u32>(c - 'a' + 10);
        if (c >= 'A' && c <= 'Z') return static_cast<u32>(c - 'A' + 10);
        return 36;
    };
    const auto read = [&](u32 base) {
        u32 value = 0;
        for (; !text.empty() && digitOf(text.front()) < std::min(base, 36u); text.remove_prefix(1))
            value = value * base + digitOf(text.front());
        return value;
    };
    text.remove_prefix(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
    if (text.starts_with("0x")) {
        text.remove_prefix(2);
        return read(16);
    }
    const u32 value = read(10);
    if (!text.starts_with('#')) return value;
    text.remove_prefix(1);
    return read(value);
}

// Parses like parseUnsigned, with an optional minus in front, after which white space may follow. There is no plus:
// "+5" gives 0.
constexpr i32 parseSigned(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size()));
    if (!text.starts_with('-')) return static_cast<i32>(parseUnsigned(text));
    return static_cast<i32>(0u - parseUnsigned(text.substr(1)));
}

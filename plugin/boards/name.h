#pragma once
// A short name in constant data, put together at compile time: "port1/line3".

#include "framework/types.h"

#include <array>
#include <string_view>

namespace nBoards {

class tName {
  public:
    constexpr tName(const char16_t* text) { append(text); }
    constexpr tName(std::u16string_view text, u32 number, std::u16string_view rest = {}) {
        append(text);
        append(number);
        append(rest);
    }
    constexpr tName(std::u16string_view text, u32 number, std::u16string_view between, u32 second)
        : tName(text, number, between) {
        append(second);
    }

    constexpr operator std::u16string_view() const { return {units.data(), length}; }

  private:
    // A name that is too long does not compile.
    constexpr void append(std::u16string_view text) {
        for (const char16_t unit : text) units.at(length++) = unit;
    }
    constexpr void append(u32 number) {
        if (number >= 10) append(number / 10);
        units.at(length++) = static_cast<char16_t>(u'0' + number % 10);
    }

    std::array<char16_t, 27> units{};
    u16 length = 0;
};

}

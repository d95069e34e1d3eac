#pragma once
// Text that keeps its case and compares without regard to it: names of devices, channels and terminals.

#include "framework/values/case_folding.h"

#include <compare>
#include <concepts>
#include <string>

namespace nZVTLXS100 {

class tCaseInsensitiveBasicString {
  public:
    tCaseInsensitiveBasicString() = default;
    tCaseInsensitiveBasicString(std::u16string content) : text(std::move(content)) {}
    tCaseInsensitiveBasicString(std::u16string_view content) : text(content) {}
    tCaseInsensitiveBasicString(const char16_t* content) : text(content) {}

    operator const std::u16string&() const { return text; }
    operator std::u16string_view() const { return text; }
    const std::u16string& getText() const { return text; }

    bool empty() const { return text.empty(); }
    std::size_t size() const { return text.size(); }
    bool contains(std::u16string_view pattern) const { return findCaseInsensitive(text, pattern) >= 0; }

    // Compares with any kind of text, without copying it.
    template <std::convertible_to<std::u16string_view> Text>
    friend bool operator==(const tCaseInsensitiveBasicString& first, const Text& second) {
        return compareCaseInsensitive(first.text, second) == 0;
    }
    template <std::convertible_to<std::u16string_view> Text>
    friend std::weak_ordering operator<=>(const tCaseInsensitiveBasicString& first, const Text& second) {
        return compareCaseInsensitive(first.text, second) <=> 0;
    }

  private:
    std::u16string text;
};

}

using nZVTLXS100::tCaseInsensitiveBasicString;

#include "framework/values/utf.h"

#include "framework/types.h"

namespace {

constexpr char32_t kReplacement = 0xFFFD;

constexpr bool isHighSurrogate(char32_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
constexpr bool isLowSurrogate(char32_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

char32_t takeFromUtf16(std::u16string_view& text) {
    const char32_t unit = text.front();
    text.remove_prefix(1);
    if (isHighSurrogate(unit) && !text.empty() && isLowSurrogate(text.front())) {
        const char32_t low = text.front();
        text.remove_prefix(1);
        return 0x10000 + ((unit - 0xD800) << 10) + (low - 0xDC00);
    }
    return isHighSurrogate(unit) || isLowSurrogate(unit) ? kReplacement : unit;
}

char32_t takeFromUtf8(std::string_view& text) {
    const u8 lead = static_cast<u8>(text.front());
    text.remove_prefix(1);
    if (lead < 0x80) return lead;
    const int following = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
    if (lead < 0xC2 || lead > 0xF4) return kReplacement;
    char32_t character = lead & (0x3F >> following);
    for (int i = 0; i < following; ++i) {
        if (text.empty() || (static_cast<u8>(text.front()) & 0xC0) != 0x80) return kReplacement;
        character = character << 6 | (static_cast<u8>(text.front()) & 0x3F);
        text.remove_prefix(1);
    }
    const bool tooLong = character < (following == 3 ? 0x10000u : following == 2 ? 0x800u : 0x80u);
    const bool surrogate = isHighSurrogate(character) || isLowSurrogate(character);
    return tooLong || surrogate || character > 0x10FFFF ? kReplacement : character;
}

}

std::string toUtf8(std::u16string_view text) {
    std::string result;
    while (!text.empty()) {
        const char32_t character = takeFromUtf16(text);
        const auto lead = [&](u32 mark, int shift) { result += static_cast<char>(mark | character >> shift); };
        const auto follow = [&](int shift) { result += static_cast<char>(0x80 | (character >> shift & 0x3F)); };
        if (character < 0x80) {
            lead(0, 0);
        } else if (character < 0x800) {
            lead(0xC0, 6), follow(0);
        } else if (character < 0x10000) {
            lead(0xE0, 12), follow(6), follow(0);
        } else {
            lead(0xF0, 18), follow(12), follow(6), follow(0);
        }
    }
    return result;
}

std::u16string toUtf16(std::string_view text) {
    std::u16string result;
    while (!text.empty()) {
        const char32_t character = takeFromUtf8(text);
        if (character < 0x10000) {
            result += static_cast<char16_t>(character);
        } else {
            result += static_cast<char16_t>(0xD7C0 + (character >> 10));
            result += static_cast<char16_t>(0xDC00 | (character & 0x3FF));
        }
    }
    return result;
}

#include "framework/broker/guid.h"

#include "framework/status/codes.h"

#include <charconv>

namespace nZVORB100 {
namespace {

constexpr std::string_view kPattern = "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx";

}

std::string tGUID::toString() const {
    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string text = "{";
    std::size_t next = 0; // in half bytes
    for (const char c : kPattern) {
        if (c == '-') {
            text += c;
            continue;
        }
        const u8 byte = bytes[next / 2];
        text += digits[next % 2 == 0 ? byte >> 4 : byte & 15];
        ++next;
    }
    return text + "}";
}

tGUID tGUID::fromString(std::string_view text, i32& status) {
    if (status < 0) return {};
    if (text.size() == kPattern.size() + 2 && text.front() == '{' && text.back() == '}')
        text = text.substr(1, kPattern.size());
    tGUID guid;
    std::size_t next = 0;
    bool good = text.size() == kPattern.size();
    for (std::size_t i = 0; good && i < text.size(); ++i) {
        if (kPattern[i] == '-') {
            good = text[i] == '-';
            continue;
        }
        u8 digit = 0;
        good = std::from_chars(&text[i], &text[i] + 1, digit, 16).ec == std::errc();
        u8& byte = guid.bytes[next / 2];
        byte = static_cast<u8>(byte << 4 | digit);
        ++next;
    }
    if (good) return guid;
    mergeCode(status, kUndefined);
    return {};
}

}

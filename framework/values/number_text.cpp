#include "framework/values/number_text.h"

#include <charconv>

namespace {

template <class... Format> std::u16string write(Format... number) {
    char buffer[32];
    char* const end = std::to_chars(buffer, buffer + sizeof buffer, number...).ptr;
    return std::u16string(buffer, end);
}

}

std::u16string toText(i64 number) { return write(number); }
std::u16string toText(u64 number) { return write(number); }
std::u16string toText(double number) { return write(number, std::chars_format::general, 15); }

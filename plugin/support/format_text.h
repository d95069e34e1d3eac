#pragma once
// Short pieces of text in the formats of printf.

#include <cstdarg>
#include <cstdio>
#include <string>

// Keeps at most 159 characters.
[[gnu::format(printf, 1, 2)]] inline std::string format(const char* pattern, ...) {
    char text[160];
    va_list values;
    va_start(values, pattern);
    std::vsnprintf(text, sizeof text, pattern, values);
    va_end(values);
    return text;
}

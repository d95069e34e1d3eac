#pragma once
// Converts between UTF-8, which files, terminals and tests use, and the UTF-16 of all wide text.

#include <string>
#include <string_view>

// What is malformed becomes U+FFFD.
std::string toUtf8(std::u16string_view text);
std::u16string toUtf16(std::string_view text);

#pragma once
// Converts text between the code pages of narrow text and UTF-16.

#include "framework/types.h"

#include <optional>
#include <string>
#include <string_view>

// The system's own code page, which is UTF-8. The others that there are: 1252 (Western), 932 (Japanese), 949 (Korean)
// and 936 (simplified Chinese).
constexpr u32 kSystemCodePage = 0;

// Both convert the whole text, zero characters included. There is no result for another code page. What is malformed,
// or a character that the other side lacks, becomes U+FFFD in UTF-16 and '?' in narrow text.
std::optional<std::u16string> convertToUtf16(std::string_view text, u32 codePage);
std::optional<std::string> convertFromUtf16(std::u16string_view text, u32 codePage);

#pragma once
// Converts text between the narrow code pages of the system and UTF-16. A character that cannot be converted becomes
// "?" in narrow text and U+FFFD in UTF-16.

#include "framework/status/status.h"
#include "plugin/support/c_status.h"

#include <string>

// The code page of a language; a language that is not known gets one that no conversion takes.
u32 getCodePageForLanguage(u32 language);

// These stop at the first zero character. They raise kCannotConvertToWide or kCannotConvertToNarrow when the code page
// is not known.
std::u16string convertMultiByteToWide(std::string_view text, u32 language, tStatus2& status,
                                      std::source_location where = std::source_location::current());
std::string convertWideToMultiByte(std::u16string_view text, u32 language, tStatus2& status,
                                   std::source_location where = std::source_location::current());
inline std::u16string convertToWide(std::string_view text, tStatus2& status,
                                    std::source_location where = std::source_location::current()) {
    return convertMultiByteToWide(text, 0, status, where);
}
inline std::string convertToNarrow(std::u16string_view text, tStatus2& status,
                                   std::source_location where = std::source_location::current()) {
    return convertWideToMultiByte(text, 0, status, where);
}

// These convert the whole text, zero characters included, in the system's own code page. Raises kTextTooLong when it is
// longer than 2^31 - 1 characters.
std::u16string convertNarrowCharsToWide(std::string_view text, tCStatusBlock& status,
                                        std::source_location where = std::source_location::current());
std::string convertWideCharsToNarrow(std::u16string_view text, tCStatusBlock& status,
                                     std::source_location where = std::source_location::current());
std::u16string convertToWideString(std::string_view text, tStatus2& status,
                                   std::source_location where = std::source_location::current());
std::string convertWideToNarrow(std::u16string_view text, tStatus2& status,
                                std::source_location where = std::source_location::current());

// One character for each byte, whatever the code page.
std::u16string widenBytes(std::string_view text);
// Like widenBytes, but takes the bytes as signed numbers: 0xFC becomes 0xFFFC.
std::u16string widenChars(std::string_view text);

// Formats like printf, in UTF-8, and keeps at most so many characters.
[[gnu::format(printf, 2, 3)]] std::u16string formatWide(std::size_t capacity, const char* format, ...);

#include "plugin/support/text_conversion.h"

#include "framework/platform/code_pages.h"
#include "framework/status/catalogue/platform.h"
#include "framework/values/utf.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <limits>

namespace {

// Callers see this component name in the failures of conversions.
constexpr std::string_view kComponent = "zvdst14u";

template <class Converted, class Text> Converted convertUpToZero(std::optional<Converted> (*convert)(Text, u32),
                                                                 Text text, u32 language, i32 failure, tStatus2& status,
                                                                 std::source_location where) {
    text = text.substr(0, text.find(typename Text::value_type(0)));
    if (status.isFatal() || text.empty()) return {};
    std::optional<Converted> converted = convert(text, getCodePageForLanguage(language));
    if (!converted) status.store(failure, kComponent, where.file_name(), where.line(), nullptr);
    return std::move(converted).value_or(Converted());
}

template <class Converted, class Text> Converted convertWhole(std::optional<Converted> (*convert)(Text, u32), Text text,
                                                              i32 failure, tCStatusBlock& status,
                                                              std::source_location where) {
    if (status.code < 0) return {};
    const bool fits = text.size() <= std::numeric_limits<i32>::max();
    std::optional<Converted> converted;
    if (fits) converted = convert(text, kSystemCodePage);
    if (!converted) setCStatus(status, fits ? failure : kTextTooLong, "zvqlru", where.file_name(), where.line());
    return std::move(converted).value_or(Converted());
}

// Runs a conversion that knows a block alone.
template <class Convert> auto withBlock(tStatus2& status, Convert convert) {
    tCStatusBlock block = toCStatus(status);
    auto converted = convert(block);
    mergeCStatus(status, block);
    return converted;
}

}

u32 getCodePageForLanguage(u32 language) {
    constexpr u32 codePages[] = {kSystemCodePage, 1252, 1252, 1252, 932, 949, 936};
    return language < std::size(codePages) ? codePages[language] : 65535;
}

std::u16string convertMultiByteToWide(std::string_view text, u32 language, tStatus2& status,
                                      std::source_location where) {
    return convertUpToZero(convertToUtf16, text, language, kCannotConvertToWide, status, where);
}

std::string convertWideToMultiByte(std::u16string_view text, u32 language, tStatus2& status,
                                   std::source_location where) {
    return convertUpToZero(convertFromUtf16, text, language, kCannotConvertToNarrow, status, where);
}

std::u16string convertNarrowCharsToWide(std::string_view text, tCStatusBlock& status, std::source_location where) {
    return convertWhole(convertToUtf16, text, kCannotConvertToWide, status, where);
}

std::string convertWideCharsToNarrow(std::u16string_view text, tCStatusBlock& status, std::source_location where) {
    return convertWhole(convertFromUtf16, text, kCannotConvertToNarrow, status, where);
}

std::u16string convertToWideString(std::string_view text, tStatus2& status, std::source_location where) {
    return withBlock(status, [&](tCStatusBlock& block) { return convertNarrowCharsToWide(text, block, where); });
}

std::string convertWideToNarrow(std::u16string_view text, tStatus2& status, std::source_location where) {
    return withBlock(status, [&](tCStatusBlock& block) { return convertWideCharsToNarrow(text, block, where); });
}

std::u16string widenBytes(std::string_view text) {
    std::u16string wide;
    for (const char byte : text) wide += static_cast<u8>(byte);
    return wide;
}

std::u16string widenChars(std::string_view text) {
    std::u16string wide;
    for (const char byte : text) wide += static_cast<char16_t>(static_cast<i8>(byte));
    return wide;
}

std::u16string formatWide(std::size_t capacity, const char* format, ...) {
    std::va_list arguments, again;
    va_start(arguments, format);
    va_copy(again, arguments);
    std::string text(static_cast<std::size_t>(std::max(0, std::vsnprintf(nullptr, 0, format, arguments))), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    va_end(arguments);
    return toUtf16(text).substr(0, capacity);
}

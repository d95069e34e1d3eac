// Unicode text: its encodings, and comparison without regard to case.

#include "framework/values/case_insensitive_string.h"
#include "framework/values/utf.h"

#include <gtest/gtest.h>

#include <map>

namespace {

TEST(CaseFolding, Compares) {
    const struct {
        std::u16string_view first, second;
        i32 order;
    } cases[] = {
        {u"", u"", 0},
        {u"", u"a", -1},
        {u"a", u"ab", -1},
        {u"b", u"A", 1},
        {u"Dev1/AI0:7", u"dev1/ai0:7", 0},
        {u"PXI1Slot2/ai10", u"pxi1slot2/ai9", -1},
        {u"STRASSE", u"straße", 0},
        {u"straße", u"STRAST", -1},
        {u"aß", u"as", 1},
        {u"\uFB01", u"FI", 0},
        {u"o\uFB03ce", u"OF\uFB01CE", 0}, // the foldings meet in the middle of a unit
        {u"\u0130", u"i\u0307", 0},
        {u"\u00B5", u"\u03BC", 0},
        {u"\uFF21\u2160\u24B6", u"\uFF41\u2170\u24D0", 0},
        {u"\u1E9B", u"\u1E60", 0},
        {u"\u03A3", u"\u03C3", -1}, // neither Greek nor Cyrillic folds
        {u"\u0416", u"\u0436", -1},
        {u"K", u"\u212A", -1},
        {u"[", u"A", -1}, // between the cases of ASCII the lower one counts
        {std::u16string_view(u"a\0b", 3), std::u16string_view(u"A\0B", 3), 0},
        {u"\uFFFF", u"a", 1},
    };
    for (const auto& [first, second, order] : cases) {
        EXPECT_EQ(compareCaseInsensitive(first, second), order) << toUtf8(first) << " : " << toUtf8(second);
        EXPECT_EQ(compareCaseInsensitive(second, first), -order) << toUtf8(second) << " : " << toUtf8(first);
    }
}

TEST(CaseFolding, Finds) {
    const struct {
        std::u16string_view text, pattern;
        std::size_t start;
        i64 found;
    } cases[] = {
        {u"straße", u"SS", 0, 4},  {u"straSSe", u"ß", 0, 4},  {u"ß", u"s", 0, -1},      {u"aß", u"as", 0, 0},
        {u"abcabc", u"ABC", 2, 3}, {u"abc", u"c", 3, -1},     {u"abc", u"abcd", 0, -1}, {u"/Dev1/TXF0", u"txf", 0, 6},
        {u"abc", u"", 0, -1},      {u"ßs", u"sss", 0, 0},     {u"aab", u"AB", 0, 1},    {u"", u"a", 0, -1},
        {u"\uFB03", u"f", 0, -1},  {u"\uFB03", u"ffi", 0, 0},
    };
    for (const auto& [text, pattern, start, found] : cases)
        EXPECT_EQ(findCaseInsensitive(text, pattern, start), found) << toUtf8(text) << " : " << toUtf8(pattern);
}

TEST(CaseInsensitiveString, ComparesWithAnyTextAndOrdersMaps) {
    const tCaseInsensitiveBasicString name = u"Dev1";
    EXPECT_TRUE(name == u"DEV1");
    EXPECT_TRUE(std::u16string(u"dev1") == name);
    EXPECT_TRUE(name == tCaseInsensitiveBasicString(u"dev1"));
    EXPECT_TRUE(name != std::u16string_view(u"dev2"));
    const std::u16string text = name;
    EXPECT_EQ(text, u"Dev1");

    const std::map<tCaseInsensitiveBasicString, int> devices{{name, 1}, {u"DEV1", 2}, {u"dev0", 3}};
    EXPECT_EQ(devices.size(), 2u);
    EXPECT_EQ(devices.begin()->second, 3);
}

TEST(Utf, ConvertsBothWaysAndReplacesWhatIsMalformed) {
    const std::u16string text = u"V, Ω, €, 𝄞";
    EXPECT_EQ(toUtf8(text), "V, \xCE\xA9, \xE2\x82\xAC, \xF0\x9D\x84\x9E");
    EXPECT_EQ(toUtf16(toUtf8(text)), text);

    EXPECT_EQ(toUtf8(std::u16string(u"a\xD834")), "a\xEF\xBF\xBD");
    for (const char* malformed : {"\x80", "\xC0\xAF", "\xE2\x82", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\xFF"})
        EXPECT_EQ(toUtf16(malformed).front(), u'\uFFFD') << malformed;
    EXPECT_EQ(toUtf16("\xE2\x82z"), u"\uFFFDz");
}

}

// Text to and from the bytes of a code page.

#include "framework/platform/code_pages.h"

#include <gtest/gtest.h>

namespace {

using namespace std::string_literals;

TEST(CodePages, ConvertBothWays) {
    const struct {
        u32 codePage;
        std::string narrow;
        std::u16string wide;
    } cases[] = {
        {0, "", u""},
        {0, "Dev1/ai0", u"Dev1/ai0"},
        {0, "M\xC3\xBCller \xF0\x9F\x98\x80", u"M\u00FCller \U0001F600"},
        {0, "a\0\xC3\xBC"s, u"a\0\u00FC"s}, // by count: a zero character is one like any other
        {1252, "\x80 \xFC", u"\u20AC \u00FC"},
        {932, "\x83\x5C\\", u"\u30BD\\"}, // the second byte of a character may be an ASCII one
        {949, "\xC7\xD1", u"\uD55C"},
        {936, "\xD6\xD0", u"\u4E2D"},
    };
    for (const auto& [codePage, narrow, wide] : cases) {
        EXPECT_EQ(convertToUtf16(narrow, codePage), wide) << codePage << ' ' << narrow;
        EXPECT_EQ(convertFromUtf16(wide, codePage), narrow) << codePage << ' ' << narrow;
    }
    const std::string longText(100000, '\xFC'); // grows when it becomes UTF-8
    const auto wide = convertToUtf16(longText, 1252);
    ASSERT_TRUE(wide);
    EXPECT_EQ(convertFromUtf16(*wide, 0)->size(), 200000u);
}

TEST(CodePages, SubstituteWhatTheyCannotKeep) {
    EXPECT_FALSE(convertToUtf16("a", 65535));
    EXPECT_FALSE(convertFromUtf16(u"", 65535));
    EXPECT_EQ(convertToUtf16("a\x81z", 1252), u"a\uFFFDz");
    EXPECT_EQ(convertToUtf16("\xC3", 0), u"\uFFFD"); // cut short
    EXPECT_EQ(convertFromUtf16(u"\u4E2D\u00FC\U0001F600", 1252), "?\xFC?");
    EXPECT_EQ(convertFromUtf16(u"a\xD800", 0), "a?"); // half a pair
}

}

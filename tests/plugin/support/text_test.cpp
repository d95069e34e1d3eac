// The plug-in's helpers for text.

#include "plugin/support/text_conversion.h"

#include <gtest/gtest.h>

namespace {

using namespace std::string_literals;
using namespace std::string_view_literals;

TEST(CStatus, KeepsTheFirstErrorAndItsOrigin) {
    tCStatusBlock block;
    EXPECT_TRUE(setCStatus(block, 3, "first", "a.cpp", 1));
    EXPECT_FALSE(setCStatus(block, 4, "other", "b.cpp", 2));
    const std::string path = std::string(75, 'a') + std::string(75, 'b');
    EXPECT_TRUE(setCStatus(block, -2, "componentName", path, 7));
    EXPECT_FALSE(setCStatus(block, -1, "other", "b.cpp", 2));
    EXPECT_EQ(block.code, -2);
    EXPECT_STREQ(block.component, "component");
    EXPECT_EQ(block.sourceFile, std::string(49, 'a') + ".." + std::string(49, 'b'));

    tStatus2 status(5);
    mergeCStatus(status, block);
    EXPECT_EQ(status.getCode(), -2);
    EXPECT_EQ(status.getComponent(), "component");
    EXPECT_EQ(status.getLine(), 7u);
    EXPECT_EQ(toCStatus(status).sourceFile, block.sourceFile + ""s);

    tCStatusBlock shorter{.size = 16};
    EXPECT_TRUE(setCStatus(shorter, -3, "x", "x", 1));
    EXPECT_EQ(shorter.line, 0u);
    tStatus2 plain;
    mergeCStatus(plain, shorter);
    EXPECT_EQ(plain.getCode(), -3);
    EXPECT_EQ(plain.getComponent(), "");
}

TEST(TextConversion, StopsAtAZeroOrGoesByCount) {
    tStatus2 status;
    EXPECT_EQ(convertToWide("a\xC3\xBC\0b"sv, status), u"a\u00FC");
    EXPECT_EQ(convertToWideString("a\xC3\xBC\0b"sv, status), u"a\u00FC\0b"s);
    EXPECT_EQ(convertToNarrow(u"a\u00FC\0b"sv, status), "a\xC3\xBC");
    EXPECT_EQ(convertWideToNarrow(u"a\u00FC\0b"sv, status), "a\xC3\xBC\0b"s);
    EXPECT_EQ(convertMultiByteToWide("\x83\x5C", 4, status), u"\u30BD");
    EXPECT_EQ(convertMultiByteToWide("", 7, status), u"");
    EXPECT_EQ(widenBytes("a\0\xFC"sv), u"a\0\u00FC"sv);
    EXPECT_EQ(widenChars("a\xFC"), u"a\uFFFC");
    EXPECT_EQ(status.getCode(), 0);
}

TEST(TextConversion, SaysWhichWayItFailed) {
    const auto expect = [](i32 code, std::string_view component, auto convert) {
        tStatus2 status(1); // an error replaces a warning
        EXPECT_TRUE(convert(status).empty());
        EXPECT_EQ(status.getCode(), code);
        EXPECT_EQ(status.getComponent(), component);
        EXPECT_EQ(status.getSourceFile(), "tests/plugin/support/text_test.cpp");
    };
    expect(-200811, "zvdst14u", [](tStatus2& status) { return convertMultiByteToWide("a", 7, status); });
    expect(-200810, "zvdst14u", [](tStatus2& status) { return convertWideToMultiByte(u"a", 7, status); });

    tStatus2 substituted;
    EXPECT_EQ(convertWideToMultiByte(u"\u4E2D", 1, substituted), "?");
    EXPECT_EQ(convertToWideString("a\xFF", substituted), u"a\uFFFD");
    EXPECT_EQ(substituted.getCode(), 0);

    tStatus2 failed(-1);
    EXPECT_EQ(convertToWideString("a", failed), u"");
    EXPECT_EQ(convertToWide("a", failed), u"");
    EXPECT_EQ(failed.getCode(), -1);
}

TEST(FormatWide, KeepsWhatFits) {
    EXPECT_EQ(formatWide(9, "%s%u", "port\xC3\xBC", 12u), u"port\u00FC12");
    EXPECT_EQ(formatWide(5, "%s%u", "port", 12u), u"port1");
}

}

// The plug-in's helpers for numbers.

#include "plugin/support/crc_table.h"
#include "plugin/support/f64k.h"
#include "plugin/support/number_parsing.h"
#include "plugin/support/rounding.h"

#include <gtest/gtest.h>

namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();
constexpr double kInfinity = std::numeric_limits<double>::infinity();

TEST(F64k, TellsOnceThatItIsNotKnown) {
    const f64kRange known{1.0, 3.0}, half{2.0, {}};
    tStatus2 status;
    EXPECT_EQ(known.getMaximum(status), 3.0);
    EXPECT_FALSE(half.hasWidth(status));
    EXPECT_FALSE((f64kRange{2.0, 2.0}).hasWidth(status));
    EXPECT_TRUE(known.hasWidth(status));
    EXPECT_TRUE(half == (f64kRange{2.0, 0.0}));
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_EQ(half.getMaximum(status), 0.0);
    EXPECT_EQ(status.getCode(), kNotKnown);
    EXPECT_EQ(known.getMaximum(status), 0.0); // nothing is read on an error
}

TEST(F64k, Interpolates) {
    tStatus2 status;
    const f64kRange volts{-10.0, 10.0}, codes{65535.0, 0.0};
    EXPECT_EQ(interpolateLinear(-10.0, volts, codes, status), 65535.0);
    EXPECT_EQ(interpolateLinear(10.0, volts, codes, status), 0.0);
    EXPECT_EQ(interpolateLinear(0.0, volts, codes, status), 32767.5);
    EXPECT_EQ(interpolateLinear(0.0, volts, {}, status), 0.0);
    EXPECT_EQ(status.getCode(), kNotKnown);
}

TEST(TolerantValue, Compares) {
    const struct {
        tTolerantValue value;
        double other;
        bool differs, isLess, isGreater;
    } cases[] = {
        {{1.0, 0.25}, 1.0, false, false, false},  {{1.0, 0.25}, 1.125, false, false, false},
        {{1.0, 0.25}, 1.25, true, true, false}, // a difference of just the tolerance is one
        {{1.0, 0.25}, 0.75, true, false, true},   {{kInfinity, 0.25}, kInfinity, false, false, false},
        {{kNaN, 0.25}, kNaN, true, false, false},
    };
    for (const auto& [value, other, differs, isLess, isGreater] : cases) {
        EXPECT_EQ(value.differs(other), differs) << other;
        EXPECT_EQ(value.isLess(other), isLess) << other;
        EXPECT_EQ(value.isGreater(other), isGreater) << other;
        EXPECT_EQ(value.isLessOrEqual(other), isLess || !differs) << other;
        EXPECT_EQ(value.isGreaterOrEqual(other), isGreater || !differs) << other;
        const tTolerantValue wide{other, 100.0}; // the smaller tolerance counts
        EXPECT_EQ(value.differs(wide), differs) << other;
        EXPECT_EQ(wide.isGreater(value), isLess) << other;
    }
}

TEST(Rounding, Saturates) {
    for (const double nothing : {kNaN, -1.0, -kInfinity, 0.0}) EXPECT_EQ(ceilToU32(nothing), 0u) << nothing;
    for (const double tooLarge : {4294967295.5, 4294967296.0, 1e300, kInfinity})
        EXPECT_EQ(saturateToU32(tooLarge), 4294967295u) << tooLarge;
    EXPECT_EQ(ceilToU32(0.25), 1u);
    EXPECT_EQ(ceilToU32(4294967294.5), 4294967295u);
    EXPECT_EQ(saturateToU32(0.75), 0u);
    EXPECT_EQ(floorWithToleranceToU32({3.99999995}), 4u);

    tStatus2 status;
    EXPECT_EQ(roundToUInt64(2.5, status), 3u);
    EXPECT_EQ(roundToUInt64(0.49999999999999994, status), 0u);
    EXPECT_EQ(roundToUInt64(4503599627370497.0, status), 4503599627370497u);
    EXPECT_EQ(roundToUInt64(-0.0, status), 0u);
    EXPECT_EQ(status.getCode(), 0);
    EXPECT_EQ(roundToUInt64(-1e-300, status), 0u);
    EXPECT_EQ(status.getCode(), -223400);
}

TEST(NumberParsing, ReadsNumbersWithTheirBases) {
    const struct {
        const char* text;
        u32 value;
    } cases[] = {
        {"  0x1F", 31},  {"0X1F", 0}, {"8#17", 15}, {"12abc", 12}, {"", 0},           {" \t", 0},     {"16#ff", 255},
        {"2#1010 ", 10}, {"0#1", 0},  {"36#Z", 35}, {"#", 0},      {"4294967297", 1}, {"0x10#1", 16}, {"99#z!", 35},
    };
    for (const auto& [text, value] : cases) EXPECT_EQ(parseUnsigned(text), value) << text;
    EXPECT_EQ(parseSigned(" - 7"), -7);
    EXPECT_EQ(parseSigned("+5"), 0);
    EXPECT_EQ(parseSigned("-0x80000000"), std::numeric_limits<i32>::min());
}

constexpr auto kCrc32 = buildCrcTable(0x04C11DB7);
static_assert(kCrc32[1] == 0x04C11DB7 && kCrc32[128] == 0x690CE0EE && buildCrcTable(0)[255] == 0);

}

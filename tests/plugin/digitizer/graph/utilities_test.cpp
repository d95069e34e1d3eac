// The arithmetic that builders share, the parser of name=value pairs, and the keys of coefficients.

#include "plugin/digitizer/graph/attribute_parser.h"
#include "plugin/digitizer/graph/coefficient_keys.h"
#include "plugin/digitizer/graph/verification_utilities.h"

#include <gtest/gtest.h>

namespace {

using namespace nZVHSDE4QLR100;

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

// The last column is the expected order: -1 for less, 0 for equal, 1 for greater. The tolerance
// scales with the left operand: 0.6 allows 0.6 around 1.0, so 2.0 is greater, but 1.2 around 2.0,
// so 1.0 is equal. A left operand of zero takes the tolerance as it is. A difference just as large
// as the tolerance counts as unequal, and NaN on either side as greater.
TEST(ApproxValue, ComparesRelativeToTheLeftOperand) {
    struct {
        double left, right, tolerance;
        int order;
    } const cases[]{{0.0, 1e-14, 1e-13, 0}, {1e-14, 0.0, 1e-13, 1}, {5.0, 5.0, 0.0, 0},  {1.0, 1.5, 0.5, -1},
                    {1.0, 2.0, 0.6, -1},    {2.0, 1.0, 0.6, 0},     {kNaN, 1.0, 1.0, 1}, {1.0, kNaN, 1.0, 1}};
    for (const auto& [left, right, tolerance, order] : cases) {
        SCOPED_TRACE(testing::Message() << left << ' ' << right);
        EXPECT_EQ(valueApproxLess(left, {right, tolerance}), order < 0);
        EXPECT_EQ(valueApproxGreater(left, {right, tolerance}), order > 0);
        EXPECT_EQ(approxEqualToValue({left, tolerance}, right), order == 0);
        // Less takes its tolerance from the right pair, greater and equal from the left. The 9.0
        // sits in the place that must be ignored; if it were used, the unequal cases would turn
        // equal.
        EXPECT_EQ(approxLessPair({left, 9.0}, {right, tolerance}), order < 0);
        EXPECT_EQ(approxGreaterPair({left, tolerance}, {right, 9.0}), order > 0);
        EXPECT_EQ(approxEqualPair({left, tolerance}, {right, 9.0}), order == 0);
    }
}

// The step from 0 to 4 lies at 1.5 and not at 2, which fits rounding to a whole code first and to
// a multiple of four second: 1.5 gives 2 and then 4, 5.4 gives 5 and then 4. The limit is applied
// last, so the top code 10 need not be a multiple of four. NaN gives 0.
TEST(DacCode, IsAMultipleOfFourWithinTheRange) {
    tDacTransfer dac{0.0, 1.0, 0, 1.0, 10, false, 1.0};
    for (const auto& [level, code] : {std::pair{1.4, 0u},
                                      {1.5, 4},
                                      {5.4, 4},
                                      {5.5, 8},
                                      {11.0, 10},
                                      {1e300, 10},
                                      {-3.0, 0},
                                      {-1e300, 0},
                                      {kNaN, 0}}) {
        EXPECT_EQ(computeDacCodeForLevel(level, dac)->code, code) << level;
        EXPECT_EQ(computeDacCodeForLevel(level, dac)->actualLevel, code) << level;
    }
    // The level is 1.0 above the offset 0.5, or 25.6 codes at 256 / 10 per unit. Counting down
    // from 128 gives 102.4, which ends at 104. Back again, 0.5 + 24 * 10 / 256 is 1.4375.
    const auto inverted = computeDacCodeForLevel(1.5, {0.5, 10.0, 128, 256.0, 255, true, 256.0});
    EXPECT_EQ(inverted->code, 104u);
    EXPECT_EQ(inverted->actualLevel, 1.4375);
    // Without this factor there is no usable code, and the result is empty instead of a limit.
    dac.zeroGuard = 0.0;
    EXPECT_FALSE(computeDacCodeForLevel(1.0, dac));
}

// The divisor of the 1e6 clock goes down to an even number: 3e5 asks for 3.33 and gets 2. It stays
// between 2 and 65536. The high count leaves at least one tick for either phase, so 0 % gives 1
// and 100 % gives 999 of 1000. A frequency above half the clock by only a rounding error is
// accepted.
TEST(DividedClock, HasAnEvenDivisorAndBothPhases) {
    struct {
        double frequency, duty;
        u32 divisorMinusOne, highCount;
        i32 code;
    } const cases[]{{3e5, 50, 1, 1, 0},       {1000, 25, 999, 250, 0},  {1, 50, 65535, 32768, 0},
                    {1e-300, 0, 65535, 1, 0}, {1000, 100, 999, 999, 0}, {5e5 * (1 + 1e-14), 50, 1, 1, 0},
                    {6e5, 50, 1, 1, -1},      {0, 50, 1, 1, -2},        {kNaN, 50, 1, 1, -2},
                    {1000, 101, 999, 1, -3},  {1000, kNaN, 999, 1, -3}, {1000, -1, 999, 1, -4}};
    for (const auto& expected : cases) {
        SCOPED_TRACE(testing::Message() << expected.frequency << ' ' << expected.duty);
        tStatus2 status;
        const auto clock =
            coerceFrequencyAndDutyCycle(expected.frequency, expected.duty, 1e6, {-1, -2, -3, -4}, status);
        EXPECT_EQ(status.getCode(), expected.code);
        EXPECT_EQ(clock.divisorMinusOne, expected.divisorMinusOne);
        EXPECT_EQ(clock.highCount, expected.highCount);
        // Checked for failures too: the returned clock always agrees with its own counts.
        EXPECT_EQ(clock.frequency, 1e6 / (expected.divisorMinusOne + 1));
        EXPECT_EQ(clock.dutyCyclePercent, 100.0 * expected.highCount / (expected.divisorMinusOne + 1));
    }
}

// Halves go up, and values too large end at the maximum without an error. 0x1.8p63 lies above the
// signed range, so a detour through a signed integer would break it. Even -0.1 is refused, not
// rounded to 0.
TEST(NearestUnsigned64, RoundsSaturatesAndRefuses) {
    for (const auto& [value, nearest, code] : {std::tuple{2.5, u64{3}, 0},
                                               {2.4999, 2, 0},
                                               {0x1.8p63, u64{3} << 62, 0},
                                               {1e30, ~u64{0}, 0},
                                               {-0.1, 0, -224200},
                                               {kNaN, 0, -224200}}) {
        tStatus2 status;
        EXPECT_EQ(nearestUnsigned64(value, status), nearest);
        EXPECT_EQ(status.getCode(), code);
    }
}

TEST(ListSearch, FindsEntriesWithinATolerance) {
    const std::vector<double> list{10.0, 20.0, 30.0}, empty;
    // An exact match is found even with a negative tolerance.
    EXPECT_EQ(findValueInList(20.0, list, -1.0), 1u);
    EXPECT_EQ(findValueInList(20.5, list, 0.5), 1u);
    EXPECT_EQ(findValueInList(7.0, std::vector<u32>{5, 7}, 0.0), 1u);
    EXPECT_FALSE(findValueInList(20.0000001, list, 0.0));
    EXPECT_FALSE(findValueInList(kNaN, list, 1e-12));

    // The index is that of the first entry at or above the value, so 15 gives 1. A value above an
    // entry by less than the tolerance still counts as that entry, which keeps 30 + 1e-13 in the
    // list.
    for (const auto& [value, index] : {std::pair{5.0, 0u}, {15.0, 1}, {20 + 1e-13, 1}, {30 + 1e-13, 2}})
        EXPECT_EQ(findFirstNotBelow(value, list, 1e-12), index) << value;
    EXPECT_FALSE(findFirstNotBelow(31.0, list, 1e-12));
    EXPECT_FALSE(findFirstNotBelow(1.0, empty, 1e-12));
    tStatus2 status;
    EXPECT_EQ(findFirstNotBelow(std::optional(25.0), list, 1e-12, status), 2u);
    EXPECT_FALSE(findFirstNotBelow(std::nullopt, list, 1e-12, status));
    EXPECT_EQ(status.getCode(), -224200);
}

TEST(AttributeParser, SplitsPairsAndFindsNames) {
    using tParser = tAutomagicAttributeParser;
    // An entry counts only once a semicolon ends it, so "c=3" is dropped. The first equals sign
    // splits, and spaces stay. A semicolon at the very start ends nothing and becomes part of the
    // name. Characters are cut to their low byte: U+0141 becomes 0x41, which is "A".
    const std::pair<const char16_t*, std::vector<tParser::tEntry>> cases[]{
        {u"", {}},
        {u";", {}},
        {u"a=1; b =2;c=3", {{"a", "1"}, {" b ", "2"}}},
        {u"a=b=c;flag;;", {{"a", "b=c"}, {"flag", ""}, {"", ""}}},
        {u";a=1;", {{";a", "1"}}},
        {u"\u0141=1;", {{"A", "1"}}}};
    for (const auto& [text, entries] : cases) EXPECT_EQ(tParser::parse(text), entries);

    const auto entries = tParser::parse(u"x=0;\u00C4b=1;\u00E4B=2;");
    tStatus2 status;
    EXPECT_TRUE(tParser::hasName(entries, "X"));
    EXPECT_FALSE(tParser::hasName(entries, "y"));
    // Case is ignored for Latin-1 letters as well, and the first match wins: entry 1 is found
    // although entry 2 has the exact spelling. The literal is split because B would otherwise be
    // read as another hex digit.
    EXPECT_EQ(tParser::findPair(entries,
                                "\xE4"
                                "B",
                                status),
              1u);
    // 0 is also the index of a real entry, so only the status tells that the name is missing.
    EXPECT_EQ(tParser::findPair(entries, "y", status), 0u);
    EXPECT_EQ(status.getCode(), -50150);
}

TEST(CoefficientKeys, AreNumbersEndedBySemicolons) {
    EXPECT_EQ(tDdcCoefficientsToc(1, 0, 5, 2).serialize(), "1;0;5;2;");
    EXPECT_EQ(tResamplerCoefficientsToc(0, 118, 4294967295, 0).serialize(), "0;118;4294967295;0;");
}

}

// Engineering values and their ranges.

#include "framework/values/si_range.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace {

constexpr tSIRange volts(i32 low, i32 high, i16 exponent = 0) {
    return {{low, exponent, kVolts}, {high, exponent, kVolts}};
}

TEST(SIValue, EqualsWhenTheExponentsCanBeAligned) {
    const struct {
        tSIValueOfKind first, second;
        bool equal;
        i32 code;
    } cases[] = {
        {{1, {1000, -3, kVolts}}, {1, {1, 0, kVolts}}, true, 0},
        {{1, {0, 6, kVolts}}, {1, {0, -15, kVolts}}, true, 0},
        {{1, {-2, 0, kVolts}}, {1, {-2'000'000, -6, kVolts}}, true, 0},
        {{1, {1, 0, kVolts}}, {0, {1, 0, kVolts}}, false, 0},
        {{1, {1, 0, kVolts}}, {1, {1, 0, kAmperes}}, false, 0},
        {{1, {1, 0, kVolts}}, {1, {10, -1, kVolts}}, false, kUndefined},
        {{1, {3, 0, kVolts}}, {1, {3, -9, kVolts}}, false, kUndefined}, // 3e9 is too large for a mantissa
    };
    for (const auto& [first, second, equal, code] : cases) {
        tStatus2 status, reversed;
        EXPECT_EQ(scaledValuesEqual(first, second, status), equal) << first.value.mantissa;
        EXPECT_EQ(scaledValuesEqual(second, first, reversed), equal) << first.value.mantissa;
        EXPECT_EQ(status.getCode(), code);
        EXPECT_EQ(reversed.getCode(), code);
    }
    tStatus2 status;
    EXPECT_TRUE(siRangesEqual(volts(-1, 1), volts(-1000, 1000, -3), status));
    EXPECT_FALSE(siRangesEqual(volts(-1, 1), volts(-1, 2), status));
    EXPECT_EQ(status.getCode(), 0);
}

TEST(SIRange, HoldsWhatIsATenMillionthBeyondItsEnds) {
    EXPECT_TRUE(rangeContains(volts(-10, 10), 10.00000005));
    EXPECT_TRUE(rangeContains(volts(-10, 10), -10.00000005));
    EXPECT_FALSE(rangeContains(volts(-10, 10), 10.0000002));
    EXPECT_FALSE(rangeContains(volts(-200, 200, -3), 1.0));
}

TEST(SIRange, TellsHowMuchOfItIsUsed) {
    const struct {
        double low, high;
        i32 unit;
        tSIRange range;
        double ratio;
        i32 code;
    } cases[] = {
        {0, 1e-15, kVolts, volts(-10, 10), 5e-17, 0},         {0, 1e-15, kVolts, volts(0, 10), 1e-16, 0},
        {0, 1e-15, kAmperes, volts(-10, 10), 0, 0},           {-1, 1, kVolts, volts(0, 10), 0, 0},
        {1, 0, kVolts, volts(-10, 10), 0, kUndefined},        {0, 0, kVolts, volts(0, 0), 0, 0},
        {-1, 1, -2, {{-1, 0, 0xFFFE}, {1, 0, 0xFFFE}}, 1, 0},
    };
    for (const auto& [low, high, unit, range, ratio, code] : cases) {
        tStatus2 status;
        EXPECT_DOUBLE_EQ(rangeUsageRatio(low, high, unit, range, status), ratio);
        EXPECT_EQ(status.getCode(), code);
    }
}

TEST(SIRange, IsPutInOrderByUse) {
    std::vector<tSIRange> ranges{volts(0, 10), volts(-10, 10), volts(-1, 1), volts(5, 10)};
    const tRangeUsage usage{0, 1e-15, kVolts};
    const auto limits = [&] {
        std::vector<double> result;
        for (const tSIRange& range : ranges) result.push_back(siValueToDouble(range.minimum));
        return result;
    };
    std::ranges::stable_sort(ranges, [&](auto& a, auto& b) { return usage.rangeSortOrder(a, b); });
    EXPECT_EQ(limits(), (std::vector<double>{-10, -1, 5, 0}));
    std::ranges::stable_sort(ranges, [&](auto& a, auto& b) { return usage.compareRangeUsage(a, b); });
    EXPECT_EQ(limits(), (std::vector<double>{5, -10, 0, -1}));
}

}

// From a timebase and a rate to a divisor.

#include "plugin/experts/timing/clock_divisors.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

using enum tDivisor::tFit;

// Wraps the tolerant floor as a plain function of a double, the form in which tDivisorLimits takes
// its rounding.
u32 roundDown(double value) { return floorWithToleranceToU32({value}); }

TEST(ClockDivisors, LeaveTheTimebasesThatReachTheRate) {
    // Divisors of the master timebase: 2e7 gives timebases of 2e7, 1e5 and 1e4. With limits of 2
    // to 100, a rate of 5e3 needs 20 from the second and 2 from the third, so both are left. A
    // rate of 1e5 needs 200 from the first and 1 from the second, neither of which is allowed, and
    // the faster timebase is left.
    constexpr u32 all[]{1, 200, 2000};
    // An unknown rate rules out no timebase, while an unknown master leaves just the undivided
    // one.
    const f64k master = 2e7, unknown;
    const struct {
        f64k master, rate;
        double smallest, largest;
        std::vector<u32> left;
    } cases[]{
        {master, unknown, 2, 100, {1, 200, 2000}},
        {unknown, 1000.0, 2, 100, {1}},
        {master, 1e6, 2, 100, {1}},
        {master, 1e7, 2, 100, {1}},
        {master, 2e7, 2, 100, {1}}, // too fast for all
        {master, 5e3, 2, 100, {200, 2000}},
        {master, 5e3 + 1e-8, 2, 100, {200, 2000}},
        {master, 1.0, 2, 100, {2000}}, // too slow for all
        {master, 1e5, 2, 100, {1}},    // between the first two
        {master, 10.0, 2, 4294967295.0, {1, 200, 2000}},
    };
    for (const auto& expected : cases) {
        const auto left = findTimebases(all, expected.master, expected.rate, expected.smallest, expected.largest);
        EXPECT_EQ(std::vector(left.begin(), left.end()), expected.left) << expected.rate.getValueOr(-1);
    }
}

TEST(ClockDivisors, KeepToTheLimitsAndSayWhenTheyDid) {
    constexpr u32 factors[]{2, 4, 8};
    // The third limit is the rounding: 2e7 / 3e6 is about 6.67, which becomes 7 with roundToU32
    // and 6 by default. The fourth is a step that the divisor must be a multiple of, and the
    // factor counts the steps: 37 becomes 3 * 10. With a list of factors, 57 falls to 4 * 10, and
    // 12 rises to 2 * 10 because 2 is the smallest factor.
    const struct {
        double ratio;
        tDivisorLimits limits;
        tDivisor divisor;
    } cases[]{
        {20, {2}, {20, inside, 0}},
        {2e7 / 3e6, {2, 100, roundToU32}, {7, inside, 0}},
        {2e7 / 3e6, {2, 100}, {6, inside, 0}},
        {2e7 / (2e7 / 29), {2, 100, roundDown}, {29, inside, 0}},
        {1.9, {2}, {2, belowSmallest, 0}},
        {101, {2, 100}, {100, aboveLargest, 0}},
        {1e300, {2, 100}, {100, aboveLargest, 0}},
        {37, {2, 100, saturateToU32, 10}, {30, inside, 3}},
        {7, {2, 100, saturateToU32, 10}, {10, inside, 1}},
        {57, {2, 100, saturateToU32, 10, factors}, {40, inside, 4}},
        {80, {2, 100, saturateToU32, 10, factors}, {80, inside, 8}},
        {99, {2, 100, saturateToU32, 10, factors}, {80, inside, 8}},
        {12, {2, 100, saturateToU32, 10, factors}, {20, inside, 2}},
    };
    for (const auto& [ratio, limits, expected] : cases) {
        const tDivisor divisor = chooseDivisor(ratio, limits);
        EXPECT_EQ(divisor.value, expected.value) << ratio;
        EXPECT_EQ(divisor.fit, expected.fit) << ratio;
        EXPECT_EQ(divisor.factor, expected.factor) << ratio;
    }
}

}
}

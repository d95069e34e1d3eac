// Which values the range of an attribute accepts.

#include "framework/attributes/range.h"

#include <gtest/gtest.h>

#include <limits>
#include <optional>

namespace {

TEST(Range, TakesMovesOrRefusesAValue) {
    constexpr double nan = std::numeric_limits<double>::quiet_NaN(), infinity = std::numeric_limits<double>::infinity();
    // An empty taken means that the range refuses the value; otherwise it is what the value
    // becomes. On a grid that is the nearest point counted from the lower bound: from -5 in steps
    // of 0.25, 1.1 is 24.4 steps up, so it becomes step 24, which is 1.0.
    const struct {
        tRange<double> range;
        double value;
        std::optional<double> taken;
    } cases[]{
        {{}, nan, nan},
        {between(-5.0, 5.0), 5.0, 5.0},
        {between(-5.0, 5.0), 5.0000001, {}},
        {between(-5.0, 5.0), nan, {}},
        {between(1.0, infinity), 1e300, 1e300},
        {between(1.0, 0.0), 0.5, {}}, // an empty range takes nothing
        {oneOf(2e7, 1e7), 1e7, 1e7},
        {oneOf(2e7, 1e7), 0.0, {}},
        {oneOf(2e7, 1e7), nan, {}},
        {grid(-5.0, 5.0, 0.25), 1.1, 1.0},
        {grid(-5.0, 5.0, 0.25), -1.2, -1.25},
        {grid(-5.0, 5.0, 0.25), 5.0, 5.0},
        {grid(-5.0, 5.0, 0.25), 5.01, {}},
        {grid(-5.0, 5.0, 0.25), nan, {}},
        {grid(0.0, 1.0, 0.4), 1.0, 0.8}, // the next point would lie outside
    };
    for (const auto& [range, value, taken] : cases) {
        // coerce changes its argument in place, so it gets a copy and the message can still show
        // the original.
        double coerced = value;
        EXPECT_EQ(nZVMEL200::coerce(range, coerced), taken.has_value()) << value;
        // Only NaN differs from itself. It is left out here because comparing it with the result
        // would fail even when it was taken.
        if (taken && *taken == *taken) { EXPECT_EQ(coerced, *taken); }
    }
}

}

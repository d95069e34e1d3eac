// From the levels of an analog trigger to the settings of the comparator.

#include "framework/attributes/catalogue/triggers.h"
#include "plugin/experts/triggers/comparator.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

TEST(Comparator, MakesLevelsInSteps) {
    const f64kRange tenVolts{-10.0, 10.0}, twoVolts{-2.0, 2.0};
    // The range is cut into 1024 steps counted from its low end. For ten volts a step is 20 / 1024
    // = 0.01953125, so -1.75 lies at 422.4 steps, becomes 422 and reads back as -1.7578125. Code
    // 1023 is the last, one step below the upper end.
    const struct {
        double wanted;
        f64kRange range;
        u32 code;
        double reached;
    } cases[]{
        {-1.25, tenVolts, 448, -1.25},        {-1.75, tenVolts, 422, -1.7578125},
        {-10.0000005, tenVolts, 0, -10.0},    {9.98046875, tenVolts, 1023, 9.98046875},
        {9.9999, tenVolts, 1023, 9.98046875}, // there is no level above the last one
        {-1.25, twoVolts, 192, -1.25},
    };
    tStatus2 status;
    for (const auto& expected : cases) {
        const auto [code, volts] = getNearestLevel(expected.wanted, expected.range, status);
        EXPECT_EQ(code, expected.code) << expected.wanted;
        EXPECT_EQ(volts, expected.reached) << expected.wanted;
    }
    EXPECT_EQ(getReachedVolts(tenVolts, status).high, 9.98046875);
    EXPECT_EQ(status.getCode(), 0);
    // A range with an unknown end has no step size, so the level cannot be computed.
    getNearestLevel(1.0, {f64k(), 10.0}, status);
    EXPECT_EQ(status.getCode(), kNotKnown);
}

// Two equal levels mean no hysteresis and select modes 1 and 0; different ones select 3 and 4. The
// higher level is put first, even for below, where 448 and 474 change places.
TEST(Comparator, ComparesInOneOfFiveModes) {
    using enum tActiveLevel;
    EXPECT_EQ(compareWithLevel(above, 448, 448), (tComparison{1, 448, 448}));
    EXPECT_EQ(compareWithLevel(above, 448, 422), (tComparison{3, 448, 422}));
    EXPECT_EQ(compareWithLevel(below, 448, 448), (tComparison{0, 448, 448}));
    EXPECT_EQ(compareWithLevel(below, 448, 474), (tComparison{4, 474, 448}));
    EXPECT_EQ(compareWithWindow(600, 400), (tComparison{2, 600, 400}));
}

}
}

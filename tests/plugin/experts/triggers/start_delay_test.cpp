// The delay from a start trigger to the first sample.

#include "plugin/experts/triggers/start_delay.h"

#include <gtest/gtest.h>

namespace nZVQLX100 {
namespace {

TEST(StartDelay, IsCountedInTicksOfTheTimebase) {
    using enum tDelayUnits;
    using enum tStartDelay::tFault;
    // At 1e8 ticks a second, 2.5e-8 s is 2.5 ticks. Seconds are rounded up, to 3 here, and even
    // 100.0000004 becomes 101. A delay in ticks is rounded down, unless it is within about 1e-7 of
    // the next whole number. The count is held between 2 and 4294967295, and NaN ends at the lower
    // limit.
    const struct {
        double delay;
        tDelayUnits units;
        u32 ticks;
        double reached;
        tStartDelay::tFault fault = none;
    } cases[]{
        {1e-6, seconds, 100, 1e-6},
        {2.5e-8, seconds, 3, 3e-8},
        {1.000000004e-6, seconds, 101, 1.01e-6},
        {0.0, seconds, 2, 2e-8, tooShort},
        {50.0, seconds, 4294967295, 42.94967295, tooLong},
        {1.5, samplePeriods, 150000, 1.5},
        {1.0000004, samplePeriods, 100000, 1.0},
        {1e-5, samplePeriods, 2, 2e-5, tooShort},
        {2.9999999, ticks, 3, 3.0},
        {2.99999989, ticks, 2, 2.0},
        {1.0, ticks, 2, 2.0, tooShort},
        {5e9, ticks, 4294967295, 4294967295.0, tooLong},
        {std::numeric_limits<double>::quiet_NaN(), ticks, 2, 2.0, tooShort},
    };
    for (const auto& expected : cases) {
        tStatus2 status;
        const tStartDelay counted =
            countStartDelay(expected.delay, expected.units, {.sampleRate = 1e3, .timebaseRate = 1e8}, status);
        // The reached delay is in the units of the wanted one: 150000 ticks read back as 1.5
        // sample periods.
        EXPECT_EQ(counted.ticks, expected.ticks) << expected.delay;
        EXPECT_DOUBLE_EQ(counted.delay, expected.reached) << expected.delay;
        EXPECT_EQ(counted.fault, expected.fault) << expected.delay;
        // A delay out of limits shows in the fault alone and leaves the status at 0.
        EXPECT_EQ(status.getCode(), 0);
    }
}

TEST(StartDelay, NeedsTheRatesThatItsUnitsReferTo) {
    // Ticks need no rate, seconds need that of the timebase, and sample periods need both. Each
    // missing rate has its own code. A value that is none of the units raises kOutOfRange, even
    // with both rates known.
    const struct {
        tDelayUnits units;
        f64k sampleRate, timebaseRate;
        i32 code;
    } cases[]{{tDelayUnits::ticks, {}, {}, 0},
              {tDelayUnits::seconds, {}, 1e8, 0},
              {tDelayUnits::seconds, 1e3, {}, -200149},
              {tDelayUnits::samplePeriods, 1e3, {}, -200149},
              {tDelayUnits::samplePeriods, {}, 1e8, kNotKnown},
              {tDelayUnits{}, 1e3, 1e8, kOutOfRange}};
    for (const auto& expected : cases) {
        tStatus2 status;
        countStartDelay(5.0, expected.units, {expected.sampleRate, expected.timebaseRate}, status);
        EXPECT_EQ(status.getCode(), expected.code);
    }
}

}
}

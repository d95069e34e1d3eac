// The buffer that only grows, and the two epochs of timestamps.

#include "plugin/support/cached_array.h"
#include "plugin/support/timestamp_epoch.h"
#include "tests/allocations.h"

#include <gtest/gtest.h>

namespace {

TEST(CachedArray, GrowsOnlyWhenItMust) {
    constexpr struct {
        u32 count, elementSize;
        bool hasMemory;
        i32 code;
        u32 capacity;
        bool keepsContents;
    } kSteps[] = {{50, 2, true, 0, 100, false},
                  {10, 4, false, 0, 100, true},
                  {100, 1, false, 0, 100, true},
                  {101, 1, true, 0, 101, false},
                  {102, 1, false, -223400, 0, false},
                  {8, 1, true, 0, 8, false},
                  {0x40000001, 4, true, -223400, 0, false}};
    tCachedArray array;
    for (const auto& step : kSteps) {
        SCOPED_TRACE(step.count);
        tStatus2 status;
        if (array.data()) array.data<u8>()[5] = 42;
        {
            const tFailingAllocation failure(step.hasMemory ? 100 : 0);
            array.resize(step.count, step.elementSize, status);
        }
        EXPECT_EQ(status.getCode(), step.code);
        EXPECT_EQ(array.getCount(), step.code ? 0 : step.count);
        EXPECT_EQ(array.getElementSize(), step.elementSize);
        EXPECT_EQ(array.getCapacity(), step.capacity);
        EXPECT_EQ(array.data() != nullptr, step.code == 0);
        EXPECT_TRUE(!step.keepsContents || array.data<u8>()[5] == 42);
    }
}

TEST(TimestampEpoch, MovesBy66Years) {
    constexpr i64 kLast = std::numeric_limits<i64>::max(), kFirst = std::numeric_limits<i64>::min();
    constexpr struct {
        u32 mode;
        i64 before, after;
        i32 code;
    } kCases[] = {{1, 0, 2082844800, 0},  {0, 0, -2082844800, 0},
                  {2, 2082844805, 5, 0},  {1, kLast, kFirst + 2082844799, -50175},
                  {1, -1, 2082844799, 0}, {0, kFirst, kLast - 2082844799, -50175}};
    for (const auto& [mode, before, after, code] : kCases) {
        i32 status = 0;
        tFixedTime time{before, 77};
        shiftTimestampEpoch(tEpochShift{mode}, time, status);
        EXPECT_EQ(time, (tFixedTime{after, 77})) << before;
        EXPECT_EQ(status, code) << before;
    }
}

}

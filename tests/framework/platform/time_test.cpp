// Units of time, timers, timestamps and waits.

#include "framework/platform/event.h"
#include "framework/platform/timer.h"
#include "tests/virtual_clock.h"

#include <chrono>
#include <gtest/gtest.h>
#include <thread>

namespace {

using enum tTimerTimeUnit;

TEST(TimeUnits, ConvertWithoutWrapping) {
    constexpr u64 longest = ~u64(0);
    // Coarser units round down, so 119 seconds are 1 minute. Finer ones stop at the longest time
    // instead of wrapping: longest / 1000 can still be multiplied by 1000, one more cannot.
    const struct {
        u64 time;
        tTimerTimeUnit from, to;
        u64 expected;
    } cases[] = {
        {longest, hours, hours, longest},
        {3, nanoseconds, picoseconds, 3000},
        {1, hours, picoseconds, 3'600'000'000'000'000},
        {2, hours, minutes, 120},
        {119, seconds, minutes, 1},
        {3'599'999, milliseconds, hours, 0},
        {7'200'000'000, microseconds, hours, 2},
        {longest / 1000, nanoseconds, picoseconds, longest / 1000 * 1000},
        {longest / 1000 + 1, nanoseconds, picoseconds, longest},
    };
    for (const auto& [time, from, to, expected] : cases) EXPECT_EQ(convertTimerUnits(time, from, to), expected) << time;

    const tStatus2 error(-1);
    // With an error in the status nothing is converted: the same unit returns the time as it is,
    // another unit gives 0.
    EXPECT_EQ(convertTimerUnits(5, seconds, seconds, error), 5u);
    EXPECT_EQ(convertTimerUnits(5, seconds, minutes, error), 0u);
}

TEST(Timer, CountsFromItsStartAndExpiresOnce) {
    tVirtualClock clock;
    tStatus2 status;
    tTimer timer;
    // A timer that was never started must return at once with an error, as it has no end to wait
    // for.
    EXPECT_FALSE(timer.waitUntilExpired(status));
    EXPECT_EQ(status.getCode(), -50104);

    status.clear();
    timer.setTimeout(5, milliseconds, status);
    timer.start(status);
    clock.sleep(2'000'000);
    EXPECT_EQ(timer.getElapsedTime(microseconds, status), 2000u);
    EXPECT_EQ(timer.getRemainingTime(milliseconds, status), 3u);
    EXPECT_FALSE(timer.isExpired(status));
    // Sleeps the remaining 3 ms on the virtual clock, so exactly 5 ms have passed afterwards.
    EXPECT_TRUE(timer.waitUntilExpired(status));
    EXPECT_EQ(timer.getElapsedTime(milliseconds, status), 5u);
    clock.sleep(1'000'000'000);
    // The end is a second ago; the remaining time stops at 0 instead of wrapping around.
    EXPECT_EQ(timer.getRemainingTime(nanoseconds, status), 0u);
    EXPECT_EQ(status.getCode(), 0);

    timer.start(status); // keeps the first start
    EXPECT_EQ(status.getCode(), kWrongState);
    EXPECT_TRUE(timer.isExpired(status));
    status.clear();
    // The timeout is fixed once the timer runs. Neither refused call moves the start, so the last
    // check finds 5 + 1000 ms.
    timer.setTimeout(1, status);
    EXPECT_EQ(status.getCode(), kWrongState);
    status.clear();
    EXPECT_EQ(timer.getElapsedTime(milliseconds, status), 1005u);
}

// Goes back once it was looked at, and allows no sleep.
class tBadClock final : public iClock {
  public:
    // Each look gives a smaller count than the one before. Subtracting the start without a check
    // would wrap to a huge elapsed time; the timer gives 0 and the code 50202 instead.
    u64 getCounter() override { return counter--; }
    void sleep(u64) override { ADD_FAILURE() << "slept all the same"; }
    void spin(u64) override {}
    bool maySleep() override { return false; }

  private:
    u64 counter = 100;
};

TEST(Timer, SurvivesABadClock) {
    tBadClock clock;
    const tClockReplacement replacement(clock);
    tStatus2 status;
    tTimer timer;
    timer.setTimeout(1, status);
    timer.start(status);
    EXPECT_EQ(timer.getElapsedTime(nanoseconds, status), 0u);
    EXPECT_EQ(status.getCode(), 50202);
    // Where sleeping is not allowed, the wait gives up at once, and kWrongState takes the place of
    // 50202.
    EXPECT_FALSE(timer.waitUntilExpired(status));
    EXPECT_EQ(status.getCode(), kWrongState);
}

TEST(WaitFor, TakesWhatWasAskedFor) {
    const auto start = std::chrono::steady_clock::now();
    // No replacement is in force here, so this wait takes real time.
    waitFor(3, milliseconds);
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(3));

    // Waits round up where unit conversion rounds down: 1 ps becomes 1 ns, so a wait is not
    // shorter than asked for.
    const struct {
        u64 time;
        tTimerTimeUnit unit;
        u64 nanoseconds;
    } cases[] = {
        {0, seconds, 0}, {1, picoseconds, 1}, {15'000'000, picoseconds, 15'000}, {2, hours, 7'200'000'000'000}};
    for (const auto& [time, unit, expected] : cases) {
        // A new clock starts at 0, so its count is the time waited in this case.
        tVirtualClock clock;
        waitFor(time, unit);
        EXPECT_EQ(clock.getCounter(), expected);
    }
}

TEST(FixedTime, IsExact) {
    // The fraction counts in steps of 2^-64, so a third is slightly too small and three of them
    // stay one step below 1.
    const tFixedTime third{0, 0x5555555555555555};
    EXPECT_EQ(third * 3, (tFixedTime{0, 0xFFFFFFFFFFFFFFFF}));
    // The fraction is added to the whole part even below zero: -2 + 1.5 = -0.5 is held as -1 and
    // one half.
    EXPECT_EQ((tFixedTime{-2, 0} + tFixedTime::fromNanoseconds(500'000'000) * 3), (tFixedTime{-1, u64(1) << 63}));
    EXPECT_EQ(tFixedTime::fromNanoseconds(1'250'000'000).toSeconds(), 1.25);
}

TEST(FixedTime, ComesFromSeconds) {
    EXPECT_EQ(tFixedTime::fromSeconds(0.001), (tFixedTime{0, 18446744073709552}));
    EXPECT_EQ(tFixedTime::fromSeconds(-1.0), (tFixedTime{-1, 0}));
    // -2.25 is held as -3 + 0.75, and 3 * 2^62 is three quarters of 2^64.
    EXPECT_EQ(tFixedTime::fromSeconds(-2.25), (tFixedTime{-3, u64(3) << 62}));
    // Less than one step of 2^-64 becomes zero, and what is too large ends at the greatest time
    // there is.
    EXPECT_EQ(tFixedTime::fromSeconds(1e-30), tFixedTime());
    EXPECT_EQ(tFixedTime::fromSeconds(1e300), (tFixedTime{0x7FFFFFFFFFFFFFFF, ~u64(0)}));
}

TEST(Event, EndsAWaitFromAnotherThread) {
    tEvent event;
    // The thread gets a copy of the handle and needs no reference to the event.
    std::thread other([handle = event.getHandle()] { tEvent::signal(handle); });
    EXPECT_TRUE(event.wait(tEvent::kForever));
    other.join();
    EXPECT_TRUE(event.wait(0)) << "stays signalled";
    event.reset();
    EXPECT_FALSE(event.wait(1));
    // From here on timed waits run on virtual time. The first wait above needed the real clock, as
    // another thread had to end it.
    const tVirtualClock clock;
    EXPECT_FALSE(event.wait(3'600'000'000'000)) << "an hour that takes no time";
    tEvent::signal(event.getHandle() + 1); // no such event
}

}

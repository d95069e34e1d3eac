// On the computer's own clock, the scheduler ends no run that is not to blame for a slow catch-up.

#include "simulation/timing/scheduler.h"
#include "tests/virtual_clock.h"

#include <functional>
#include <gtest/gtest.h>

namespace nSimulation {
namespace {

constexpr tBoardTime kPeriod = toBoardTime(1e-4);

struct tModestRun final : iSubsystem {
    bool isRunning() const override { return !hasGivenUp; }
    tBoardTime getNextTime() const override { return hasGivenUp ? kNever : events * kPeriod; }
    void act(tBoardTime, tBoardTime) override { ++events; }
    void giveUp() override { hasGivenUp = true; }

    u64 events = 0;
    bool hasGivenUp = false;
};

// It has no events, like a digitizer, and holds up so many steps of a catch-up.
struct tDelay final : iSubsystem {
    bool isRunning() const override { return true; }
    void advance(tBoardTime) override {
        if (steps-- > 0) (getClock().*wait)(nanoseconds);
    }

    void (iClock::*wait)(u64);
    u64 nanoseconds;
    int steps;
};

bool survives(void (iClock::*wait)(u64), u64 milliseconds, int steps) {
    tScheduler scheduler;
    const tBoardClock board(scheduler.clock);
    tModestRun run;
    tDelay delay;
    delay.wait = wait, delay.nanoseconds = milliseconds * 1'000'000, delay.steps = steps;
    scheduler.add(run, iSubsystem::tKind::analogInput, board);
    scheduler.add(delay, iSubsystem::tKind::digitizer, board);
    {
        tVirtualClock pause;
        board.getNow();
        pause.sleep(1'000'000'000);
        board.getNow();
    }
    scheduler.catchUp();
    return !run.hasGivenUp && run.events >= 10'000;
}

TEST(Scheduler, AProcessThatIsSuspendedAgainAndAgainLosesNoRun) { EXPECT_TRUE(survives(&iClock::sleep, 130, 5)); }

TEST(Scheduler, TheWorkOfADigitizerIsNotHeldAgainstOtherRuns) {
    EXPECT_TRUE(survives(&iClock::spin, 130, 5));
    EXPECT_TRUE(survives(&iClock::spin, 130, 4)) << "it is done just when the cost is measured";
}

}
}

// On the computer's own clock, the scheduler ends no run that is not to blame for a slow catch-up.

#include "simulation/timing/pace.h"
#include "simulation/timing/scheduler.h"
#include "tests/virtual_clock.h"

#include <gtest/gtest.h>

namespace nSimulation {
namespace {

constexpr tBoardTime kPeriod = toBoardTime(1e-4);
constexpr u64 kDelay = 130'000'000; // nanoseconds; two of them are enough for a verdict

struct tModestRun final : iSubsystem {
    bool isRunning() const override { return !hasGivenUp; }
    tBoardTime getNextTime() const override { return hasGivenUp ? kNever : events * kPeriod; }
    void act(tBoardTime, tBoardTime) override { ++events; }
    void giveUp() override { hasGivenUp = true; }

    u64 events = 0;
    bool hasGivenUp = false;
};

// It has no events, and its work holds up so many steps of a catch-up.
struct tBusyDigitizer final : iSubsystem {
    bool isRunning() const override { return true; }
    void advance(tBoardTime) override {
        if (steps-- > 0) getClock().spin(kDelay);
    }

    int steps = 0;
};

bool survivesDigitizer(int steps) {
    tScheduler scheduler;
    const tBoardClock board(scheduler.clock);
    tModestRun run;
    tBusyDigitizer digitizer;
    digitizer.steps = steps;
    scheduler.add(run, iSubsystem::tKind::analogInput, board);
    scheduler.add(digitizer, iSubsystem::tKind::digitizer, board);
    {
        tVirtualClock pause;
        board.getNow();
        pause.sleep(1'000'000'000);
        board.getNow();
    }
    scheduler.catchUp();
    return !run.hasGivenUp && run.events >= 10'000;
}

TEST(Pace, TimeWithoutAProcessorDoesNotCount) {
    tPace pace;
    EXPECT_FALSE(pace.losesGround(0));
    for (tBoardTime reached = 1; reached <= 3; ++reached) {
        getClock().sleep(kDelay);
        EXPECT_FALSE(pace.losesGround(reached));
    }
}

TEST(Scheduler, TheWorkOfADigitizerIsNotHeldAgainstOtherRuns) {
    EXPECT_TRUE(survivesDigitizer(5));
    EXPECT_TRUE(survivesDigitizer(4)) << "it is done just when the cost is measured";
}

}
}

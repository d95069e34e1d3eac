// The comparator behind analog triggers: its event is the same whoever uses it, and however often somebody looks.

#include "framework/attributes/catalogue/analog_input.h"
#include "tests/simulation/tasks_on_board.h"

#include <numbers>

namespace {

using namespace nSimulation;

// A task on the first board has started at an analog edge. One on the second board waits for the same event.
class Comparator : public TasksOnBoard {
  protected:
    // Since plug() replaces board, the first board's analog model is kept in compared before the
    // second is plugged in. The follower's input rises by 0.1 V per second, so ten times a reading
    // is the time since begin.
    Comparator() {
        plug(kFast);
        leader = makeClocked({u"ai0"}, 10.0);
        leader->set(kStartTriggerType, tTriggerType::analogEdge, status);
        leader->set(kStartTriggerAnalogSource, u"ai0", status);
        leader->set(kStartTriggerAnalogLevel, 1.0, status);
        compared = &board->getAnalog();
        plug(kFast);
        follower = makeClocked({u"ai0"}, 1e5);
        setStartTrigger(*follower, u"/Dev1/AnalogComparisonEvent");
        board->getAnalog().drive(0, [this](double time) { return (time - begin) / 10; });
    }

    tAnalogModel* compared = nullptr;
    tTaskPointer leader, follower;
    double begin = 0.0;
};

// The event begins at 1 V and ends at -1 V.
TEST_F(Comparator, ALaterUserOfItsEventStartsAtTheSameEdgeAlways) {
    // With 2 V of hysteresis only step 0 of the six begins the event: at step 2 it is still on,
    // and step 4 ends it. A follower that starts during step 1, 3 or 5 must therefore wait for
    // step 6.
    constexpr double stretch = 0.1; // seconds
    leader->set(kStartTriggerAnalogHysteresis, 2.0, status);
    compared->drive(0, [this](double time) {
        // Before begin the quotient would be negative, which must not be cast to u32.
        constexpr double volts[]{2, 0, 2, 0, -2, 0};
        return time < begin ? 0.0 : volts[static_cast<u32>((time - begin) / stretch) % 6];
    });
    begin = board->getTime() + 0.001;
    leader->start(status);
    u32 periods = 0;
    // Zero leaves the comparator alone until the follower starts. The other intervals, in seconds,
    // do not line up with the steps.
    for (const double looksEach : {0.0, 0.13, 0.0, 0.21})
        for (const double place : {1.5, 3.5, 5.5}) {
            SCOPED_TRACE(place);
            // In the first round periods becomes 12 and place is 1.5: the follower starts at 1.35
            // s, and its first scan is due at 1.8 s.
            const double start = ((periods += 12) + place) * stretch;
            while (looksEach != 0 && board->getTime() - begin + looksEach < start)
                pass(looksEach * 1e3), computer.catchUp();
            pass((start + begin - board->getTime()) * 1e3);
            follower->start(status);
            pass(1000);
            EXPECT_NEAR(10 * read(*follower, 1).at(0), (periods + 6) * stretch, 0.02);
            follower->stop(status);
            ASSERT_OK(status);
            periods += 12;
        }
}

TEST_F(Comparator, FastSignalsCannotHideBetweenItsLooks) {
    leader->start(status);
    // With a look each 5 µs, 2e5 Hz and 1e6 Hz would show the same phase at every look.
    for (const double hertz : {1e5, 2e5, 3e5, 1e6}) {
        compared->drive(0, [=](double time) { return 1.5 * std::sin(2 * std::numbers::pi * hertz * time); });
        follower->start(status);
        pass(1);
        // A millisecond has room for 100 scans, so the trigger must come within its first half.
        EXPECT_GT(readAvailable(*follower).size(), 50u) << hertz;
        follower->stop(status);
        ASSERT_OK(status);
    }
}

TEST_F(Comparator, FollowsItsChannelToAnotherInputWhileTheTaskWaits) {
    leader->set(kSampleClockRate, 1000.0, status);
    leader->start(status);
    leader->set(kRangeLow, u"ai0", -5.0, status);
    leader->set(kRangeHigh, u"ai0", 5.0, status);
    leader->set(kPhysicalChannel, u"ai0", u"ai1", status);
    const auto apply = [&](double former, double present) {
        compared->drive(0, constant(former));
        compared->drive(1, constant(present));
        pass(10);
        return readAvailable(*leader).size();
    };
    EXPECT_EQ(apply(2.0, 0.0), 0u);
    // The new range matters here: against a level scaled for a range twice as wide, 0.9 V would
    // count as 1.8 V and start the task.
    EXPECT_EQ(apply(2.0, 0.9), 0u);
    EXPECT_GT(apply(0.0, 1.1), 5u);
    ASSERT_OK(status);
}

}

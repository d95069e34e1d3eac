#include "simulation/timing/sample_clock.h"

#include <algorithm>
#include <utility>

namespace nSimulation {

tSampleClock::tSampleClock(const tSampleTiming& programmed, tBoardTime now)
    : timing(programmed), trigger({timing.startTrigger}), edges(timing.clock) {
    if (timing.startTrigger) trigger.await(1, now);
}

void tSampleClock::start(tBoardTime now) {
    if (!timing.startTrigger) trigger.await(0, now);
}

tSampleClock::tEvent tSampleClock::take(tBoardTime when, tBoardTime until) {
    if (!std::exchange(isStarted, true)) {
        edges.await(timing.clock.isDivided ? timing.startDelay : 1, when);
        return tEvent::start;
    }
    const bool isPaused = timing.pauseTrigger && !timing.pauseTrigger->isHigh(when);
    edges.await(getDivisor(), isPaused ? findFurtherSample(countFurtherPeriods(until)) : when);
    return isPaused ? tEvent::pausedSample : tEvent::sample;
}

u64 tSampleClock::countFurtherPeriods(tBoardTime until) const {
    if (const tDigitalSignal* const pause = timing.pauseTrigger)
        until = std::min(until, pause->findChange(pause->countChanges(edges.getTime()) + 1));
    return edges.countFurtherEdges(until) / getDivisor();
}

u64 tSampleClock::countComingSamples(tBoardTime moment, tBoardTime until) const {
    if (!timing.pauseTrigger) return countFurtherPeriods(moment);
    return timing.pauseTrigger->isHigh(edges.getTime()) ? countFurtherPeriods(std::min(moment, until)) : 0;
}

}

#pragma once
// The sample clock of an analog input or output: its start trigger, delay, divider and pause trigger.

#include "simulation/timing/edge_counter.h"

namespace nSimulation {

struct tSampleTiming {
    tEdgeSource clock;
    u64 divisor = 1, startDelay = 1; // in ticks of a timebase; an external clock has neither
    const tDigitalSignal *startTrigger = nullptr, *pauseTrigger = nullptr;
};

class tSampleClock {
  public:
    enum class tEvent { start, sample, pausedSample };

    // It waits for its start trigger from that moment on.
    tSampleClock(const tSampleTiming& programmed, tBoardTime now);
    // This takes the place of a start trigger, if it has none.
    void start(tBoardTime now);
    // The period that has begun ends with the old divisor.
    void setDivisor(u64 divisor) { timing.divisor = divisor; }

    bool hasStarted() const { return isStarted; }
    bool needsTriggers() const { return !isStarted || timing.pauseTrigger; }
    // Whether its next event is certain, whatever signals do.
    bool runsOnOwnTimebase() const { return isStarted && !timing.clock.signal; }
    tBoardTime getNextTime() const { return isStarted ? edges.getTime() : trigger.getTime(); }
    // Goes past the next event, which is at `when`. While it pauses it goes on as far as `until`.
    tEvent take(tBoardTime when, tBoardTime until);

    // How many periods follow the next sample before the moment, with no change of the pause trigger.
    u64 countFurtherPeriods(tBoardTime until) const;
    // When the n-th of them ends. To take that moment skips the samples before it.
    tBoardTime findFurtherSample(u64 n) const { return edges.findFurtherEdge(n * getDivisor()); }

    // At least so many samples come before the moment. Other subsystems may give signals new edges from `until` on.
    u64 countComingSamples(tBoardTime moment, tBoardTime until) const;
    // Leaves out so many of those samples, at least one.
    void skip(u64 samples) { edges.await(getDivisor(), findFurtherSample(samples - 1)); }

  private:
    u64 getDivisor() const { return timing.clock.isDivided ? timing.divisor : 1; }

    tSampleTiming timing;
    tEdgeCounter trigger, edges;
    bool isStarted = false;
};

}

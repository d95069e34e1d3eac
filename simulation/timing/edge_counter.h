#pragma once
// A counter of a simulated board that waits for so many edges of a clock or a trigger.

#include "simulation/routing/terminals.h"

namespace nSimulation {

// Where the edges come from. A divider on one of the board's timebases counts whole ticks from its own start.
struct tEdgeSource {
    const tDigitalSignal* signal = nullptr;
    tBoardTime tick = 0;    // instead of a signal
    bool isDivided = false; // a timebase, internal or external, and not the clock itself
};

// These three read the routes of a task, which stay as they are while it runs. The default timebase needs no route.
tEdgeSource findClock(tTerminals& terminals, std::u16string_view clock, std::u16string_view timebase);
// Null when the task is started by software, or has no such trigger.
const tDigitalSignal* findTrigger(tTerminals& terminals, std::u16string_view trigger);
// The signal is high while the clock may run; null when it never pauses.
const tDigitalSignal* findPauseTrigger(tTerminals& terminals, std::u16string_view trigger);

class tEdgeCounter {
  public:
    explicit tEdgeCounter(const tEdgeSource& counted) : source(counted) {}

    // It counts from the present moment on, without an edge at that moment itself.
    void await(u64 edges, tBoardTime now);
    // When the last of them comes; kNever while that is not known, and before the first `await`.
    tBoardTime getTime() const;
    // How many edges lie after the last awaited one and before the moment, and when the n-th of them comes.
    u64 countFurtherEdges(tBoardTime until) const;
    tBoardTime findFurtherEdge(u64 n) const;

    const tEdgeSource source;

  private:
    tBoardTime from = kNever;
    u64 count = 0;
    mutable u64 awaitedRise = 0; // of the signal; edges that still come at the moment of `await` move it on
};

}

#pragma once
// When a simulated board updates its outputs: it goes by the routes to its terminals and the numbers of its timing
// controller.

#include "simulation/routing/terminals.h"

namespace nSimulation {

struct tUpdateTiming {
    u32 divisor = 0, startDelay = 0; // in ticks of the timebase
    u64 totalScans = 0;              // 0 for no end
};

class tUpdateClock {
  public:
    // Starts now, or waits for its start trigger.
    tUpdateClock(tTerminals& signals, const tUpdateTiming& timing, tBoardTime now);

    // The moment of the next update; kNever when there is none before the given one.
    tBoardTime next(tBoardTime until);
    // The period that has begun ends with the old one.
    void setDivisor(u32 wanted) { divisor = wanted; }
    bool hasOwnClock() const { return isDivided; }

  private:
    tTerminals& terminals;
    tTap source, startTrigger, pauseTrigger;
    const bool isDivided;
    u32 divisor;
    u32 ticks;       // from the last edge to the next one
    tBoardTime last; // edge or start trigger; before that when it was armed
    bool hasStarted = false;
};

}

#pragma once
// A clock that advances during each wait, and by a step each time it is read: so loops that only wait for a time
// to pass end too. It is the clock of the process while it lives.

#include "framework/platform/clock.h"

class tVirtualClock : public iClock {
  public:
    explicit tVirtualClock(u64 stepInNanoseconds = 0) : step(stepInNanoseconds) {}

    u64 getCounter() override { return counter += step; }
    void sleep(u64 nanoseconds) override { counter += nanoseconds; }
    void spin(u64 nanoseconds) override { counter += nanoseconds; }

  private:
    const u64 step;
    std::atomic<u64> counter = 0;
    tClockReplacement replacement{*this};
};

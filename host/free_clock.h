#pragma once
// A clock on which waiting costs nothing. It is the clock of the process while it lives, and starts from the real time
// of day.

#include "framework/platform/clock.h"

class tFreeClock final : public iClock {
  public:
    u64 getCounter() override { return ++counter; }
    tFixedTime getTime() override { return start + tFixedTime::fromNanoseconds(counter); }
    void sleep(u64 nanoseconds) override { counter += nanoseconds; }
    void spin(u64 nanoseconds) override { counter += nanoseconds; }

  private:
    const tFixedTime start = getClock().getTime();
    std::atomic<u64> counter = 0;
    tClockReplacement replacement{*this};
};

#pragma once
// Measures how long something takes, and waits until a timeout has passed.

#include "framework/platform/clock.h"

class tTimer {
  public:
    // Both give kWrongState once the timer is started.
    void setTimeout(u64 time, tTimerTimeUnit unit, tStatus2& status);
    void setTimeout(u64 microseconds, tStatus2& status) {
        setTimeout(microseconds, tTimerTimeUnit::microseconds, status);
    }
    void start(tStatus2& status);

    // The clock, the time since the start, and the time left until the timeout; 0 on an error. Warning kClockWentBack
    // says that the clock went back.
    u64 getTime(tTimerTimeUnit unit, const tStatus2& status) const;
    u64 getElapsedTime(tTimerTimeUnit unit, tStatus2& status) const;
    u64 getRemainingTime(tTimerTimeUnit unit, tStatus2& status) const;

    // Returns true on an error as well, so that an error ends a waiting loop.
    bool isExpired(tStatus2& status) const;

    // Sleeps until the timeout has passed. Returns false with kTimerNotStarted when the timer was never started, and
    // with kWrongState where nothing may sleep.
    bool waitUntilExpired(tStatus2& status) const;

  private:
    u64 startTime = 0, timeout = 0; // nanoseconds
    bool started = false;
};

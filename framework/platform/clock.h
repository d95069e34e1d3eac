#pragma once
// The one clock behind every wait, timeout and timestamp. Tests replace it with one on which sleeping costs nothing.

#include "framework/platform/fixed_time.h"
#include "framework/platform/time_unit.h"

#include <atomic>
#include <condition_variable>

class iClock {
  public:
    virtual ~iClock() = default;

    // Nanoseconds since some moment in the past.
    virtual u64 getCounter() = 0;

    // The time of day, since the first moment of 1970 (UTC).
    virtual tFixedTime getTime() { return tFixedTime::fromNanoseconds(getCounter()); }

    // Let at least that many nanoseconds pass. Sleeping leaves the processor to others but may take a little longer;
    // spinning is exact.
    virtual void sleep(u64 nanoseconds) = 0;
    virtual void spin(u64 nanoseconds) = 0;
    // False where nothing may sleep, such as in an interrupt.
    virtual bool maySleep() { return true; }
    // Sleeps for that long at most; a notification ends it sooner.
    virtual void wait(std::condition_variable& changed, std::unique_lock<std::mutex>& lock, u64 nanoseconds);
};

iClock& getClock();

// Replaces the clock of the process for as long as this object lives. Of several, the newest holds, and they may go in
// any order.
class tClockReplacement {
  public:
    explicit tClockReplacement(iClock& clock);
    ~tClockReplacement();
    tClockReplacement(const tClockReplacement&) = delete;
    tClockReplacement& operator=(const tClockReplacement&) = delete;
};

// Blocks the calling thread for at least that long, and hardly longer.
void waitFor(u64 time, tTimerTimeUnit unit);

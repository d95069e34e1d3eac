#pragma once
// How long an operation may wait. 0 has passed at once, 0xFFFFFFFF never passes, anything else starts to count now.

#include "framework/platform/event.h"
#include "framework/platform/timer.h"

class tTimeout {
  public:
    static constexpr u32 kInfinite = 0xFFFFFFFF;

    tTimeout(u32 duration, tTimerTimeUnit unit, tStatus2& status) : isInfinite(duration == kInfinite) {
        timer.setTimeout(duration, unit, status);
        timer.start(status);
        if (duration == 0) isOver = true;
    }

    bool isExpired(tStatus2& status) const { return isOver || (!isInfinite && timer.isExpired(status)); }
    // The remaining time in nanoseconds, as an event's wait takes it.
    u64 getRemaining(tStatus2& status) const {
        if (isOver) return 0;
        return isInfinite ? tEvent::kForever : timer.getRemainingTime(tTimerTimeUnit::nanoseconds, status);
    }

  private:
    tTimer timer;
    bool isInfinite, isOver = false;
};

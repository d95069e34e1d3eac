#include "simulation/timing/sample_clock_wait.h"

#include "framework/platform/clock.h"
#include "framework/platform/timeout.h"

namespace nSimulation {

void tSampleClockWait::wait(const std::function<u64()>& countClocks, u32 allowedLateCalls, i32 lateCode,
                            tStatus2& status) {
    constexpr u64 pollInterval = 10'000; // nanoseconds
    const tTimeout limit(timeout, tTimerTimeUnit::milliseconds, status);
    const u32 stopsBefore = stops;
    const u64 before = countClocks();
    const bool isLate = before > seenScans && calls++ >= allowedLateCalls;
    if (isLate) raise(status, lateCode);
    for (seenScans = before; !isLate && status.isNotFatal() && seenScans == before; seenScans = countClocks()) {
        if (isAborted || stops != stopsBefore) return raise(status, kAborted);
        if (limit.isExpired(status)) return raise(status, kTimedOut);
        getClock().sleep(pollInterval);
    }
}

}

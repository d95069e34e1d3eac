#include "simulation/timing/sample_clock_wait.h"

#include "framework/platform/clock.h"
#include "framework/platform/timer.h"

namespace nSimulation {

void tSampleClockWait::wait(const std::function<u64()>& countClocks, u32 allowedLateCalls, i32 lateCode,
                            tStatus2& status) {
    constexpr u32 forever = 0xFFFFFFFF;
    constexpr u64 pollInterval = 10'000; // nanoseconds
    tTimer timer;
    timer.setTimeout(timeout, tTimerTimeUnit::milliseconds, status);
    timer.start(status);
    const u64 before = countClocks();
    if (before > seenScans && calls++ >= allowedLateCalls) raise(status, lateCode);
    for (seenScans = before; status.getCode() == 0 && seenScans == before; seenScans = countClocks()) {
        if (timeout != forever && timer.isExpired(status)) return raise(status, kTimedOut);
        getClock().sleep(pollInterval);
    }
}

}

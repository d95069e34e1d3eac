#include "simulation/sample_clock_wait.h"

#include "framework/platform/timer.h"
#include "framework/status/catalogue/transfer.h"

namespace nSimulation {

void tSampleClockWait::wait(tAnalogInput& input, const nZVQLR100::tAI_WFNSCFields& settings, tStatus2& status) {
    constexpr u32 forever = 0xFFFFFFFF;
    constexpr u64 pollInterval = 10'000; // nanoseconds
    tTimer timer;
    timer.setTimeout(timeout, tTimerTimeUnit::milliseconds, status);
    timer.start(status);
    input.catchUp();
    // The first calls may be late: the caller needs time to start.
    if (input.getScanCount() > seenScans && calls++ >= settings.wfnscCount)
        raise(status, settings.wfnscOption ? kLateReadWarning : kLateRead);
    seenScans = input.getScanCount();
    while (status.getCode() == 0 && input.getScanCount() == seenScans) {
        if (timeout != forever && timer.isExpired(status)) return raise(status, kTimedOut);
        getClock().sleep(pollInterval);
        input.catchUp();
    }
    seenScans = input.getScanCount();
}

}

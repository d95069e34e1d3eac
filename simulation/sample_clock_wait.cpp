#include "simulation/sample_clock_wait.h"

#include "framework/platform/timer.h"
#include "framework/streaming/read_codes.h"

namespace nSimulation {

void tSampleClockWait::wait(tAnalogInput& input, const nZVQLR100::tAI_WFNSCFields& settings, tStatus2& status) {
    constexpr i32 timedOut = -88700;
    constexpr u32 forever = 0xFFFFFFFF;
    constexpr u64 glance = 10'000; // nanoseconds
    tTimer timer;
    timer.setTimeout(timeout, tTimerTimeUnit::milliseconds, status);
    timer.start(status);
    input.catchUp();
    // The first calls may be late: whoever waits has to get going.
    if (input.getScanCount() > seenScans && calls++ >= settings.wfnscCount)
        raise(status, settings.wfnscOption ? kLateRead : -kLateRead);
    seenScans = input.getScanCount();
    while (status.getCode() == 0 && input.getScanCount() == seenScans) {
        if (timeout != forever && timer.isExpired(status)) return raise(status, timedOut);
        getClock().sleep(glance);
        input.catchUp();
    }
    seenScans = input.getScanCount();
}

}

#pragma once
// Lets a program wait for the next sample clock of its task, and tells it when it came too late for that.

#include "framework/status/status.h"

#include <atomic>
#include <functional>

namespace nSimulation {

class tSampleClockWait {
  public:
    explicit tSampleClockWait(const std::atomic<bool>& abortFlag) : isAborted(abortFlag) {}

    // The function counts the sample clocks of this run by now. The code is raised when the clock had come already, but
    // not the first so many times: the caller needs time to start. A clock that does not come in time gives kTimedOut,
    // an abort or a stop in the meantime kAborted.
    void wait(const std::function<u64()>& countClocks, u32 allowedLateCalls, i32 lateCode, tStatus2& status);

    // The scans of the next run count from 0.
    void restart() { seenScans = calls = 0; }
    // The run has ended. Any thread may tell this.
    void stop() { ++stops; }

    u32 timeout = 0xFFFFFFFF;

  private:
    const std::atomic<bool>& isAborted;
    u64 seenScans = 0, calls = 0;
    std::atomic<u32> stops = 0;
};

}

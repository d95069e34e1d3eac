#pragma once
// Lets a program wait for the next sample clock of its task, and tells it when it came too late for that.

#include "simulation/analog_input.h"

namespace nSimulation {

class tSampleClockWait {
  public:
    // To wait, and to wait with a new timeout in milliseconds.
    static constexpr u32 kWait = 400, kWaitWithTimeout = 401;

    // 209800 when the clock had come already, which is an error unless the settings want a warning; -88700 when it did
    // not come in time.
    void wait(tAnalogInput& input, const nZVQLR100::tAI_WFNSCFields& settings, tStatus2& status);

    // The scans of the next run count from 0.
    void restart() { seenScans = calls = 0; }

    u32 timeout = 0xFFFFFFFF;

  private:
    u32 seenScans = 0, calls = 0;
};

}

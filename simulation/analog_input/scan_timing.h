#pragma once
// What a simulated board makes of the timing controller's settings and of the routes to its terminals.

#include "plugin/settings/fields/ai_timing.h"
#include "simulation/timing/scan_clock.h"

namespace nSimulation {

// Gives whether the clock is the board's own, which comes from its timebase and has to be divided. The default timebase
// needs no route.
bool findClock(const tTerminals& terminals, const std::u16string& clock, const std::u16string& timebase, tTap& found);
// Without a source when it is started by software.
tTap findTrigger(const tTerminals& terminals, const std::u16string& trigger);
// High while the clock may run.
tTap findPauseTrigger(const tTerminals& terminals, const std::u16string& trigger);

tScanTiming getScanTiming(const nZVQLR100::tAITimingConfiguration& settings, const tTerminals& terminals,
                          u32 conversions);

}

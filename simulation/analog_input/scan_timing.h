#pragma once
// What a simulated board makes of the timing controller's settings and of the routes to its terminals.

#include "plugin/settings/fields/ai_timing.h"
#include "simulation/timing/scan_clock.h"

namespace nSimulation {

tScanTiming getScanTiming(const nZVQLR100::tAITimingConfiguration& settings, tTerminals& terminals, u32 conversions);

}

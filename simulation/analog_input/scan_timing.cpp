#include "simulation/analog_input/scan_timing.h"

#include <algorithm>

namespace nSimulation {

tScanTiming getScanTiming(const nZVQLR100::tAITimingConfiguration& settings, tTerminals& terminals, u32 conversions) {
    const u64 finiteScans = u64(settings.pretriggerSamples) + settings.posttriggerSamples;
    return {.samples = {.clock = findClock(terminals, kAISampleClock, u"ai/SampleClockTimebase"),
                        .divisor = std::max(1u, settings.sampleDivisor),
                        .startDelay = settings.startDelay,
                        .startTrigger = findTrigger(terminals, kAIStartTrigger),
                        .pauseTrigger = findPauseTrigger(terminals, u"ai/PauseTrigger")},
            .convertClock = findClock(terminals, kAIConvertClock, u"ai/ConvertClockTimebase"),
            .convertDivisor = std::max(1u, settings.convertDivisor),
            .convertDelay = settings.convertDelay,
            .conversions = std::max(1u, conversions),
            .referenceTrigger = findTrigger(terminals, u"ai/ReferenceTrigger"),
            .pretriggerScans = settings.pretriggerSamples,
            .totalScans = settings.acquisitionSize == nZVQLR100::tAIAcquisitionSize::kFinite ? finiteScans : 0};
}

}

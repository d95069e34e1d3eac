#include "simulation/analog_input/scan_timing.h"

#include <algorithm>

namespace nSimulation {
namespace {

bool isNamed(const tTap& tap, std::u16string_view name) { return compareCaseInsensitive(tap.source, name) == 0; }

}

bool findClock(const tTerminals& terminals, const std::u16string& clock, const std::u16string& timebase, tTap& found) {
    found = terminals.follow(clock, timebase);
    if (found.remote || (!found.source.empty() && !isNamed(found, timebase))) return false;
    found = terminals.follow(timebase);
    if (found.source.empty()) found.tick = kUsualTick;
    return true;
}

tTap findTrigger(const tTerminals& terminals, const std::u16string& trigger) {
    const tTap found = terminals.follow(trigger);
    return isNamed(found, u"Software") || isNamed(found, u"None") ? tTap() : found;
}

tTap findPauseTrigger(const tTerminals& terminals, const std::u16string& trigger) {
    const tTap found = terminals.follow(trigger);
    // "High" stands for no trigger, though it is inverted on its way like every other signal.
    return found.source.empty() || isNamed(found, u"High") ? tTap{u"High"} : found;
}

tScanTiming getScanTiming(const nZVQLR100::tAITimingConfiguration& settings, const tTerminals& terminals,
                          u32 conversions) {
    constexpr i32 finite = 2;
    tScanTiming timing;
    timing.conversions = conversions;
    if (findClock(terminals, u"ai/SampleClock", u"ai/SampleClockTimebase", timing.sampleClock)) {
        timing.sampleDivisor = std::max(1u, settings.sampleDivisor);
        timing.startDelay = settings.startDelay;
    }
    if (findClock(terminals, u"ai/ConvertClock", u"ai/ConvertClockTimebase", timing.convertClock)) {
        timing.convertDivisor = std::max(1u, settings.convertDivisor);
        timing.convertDelay = settings.convertDelay;
    }
    timing.startTrigger = findTrigger(terminals, u"ai/StartTrigger");
    timing.referenceTrigger = findTrigger(terminals, u"ai/ReferenceTrigger");
    timing.pauseTrigger = findPauseTrigger(terminals, u"ai/PauseTrigger");
    timing.pretriggerScans = settings.pretriggerSamples;
    if (settings.acquisitionSize == finite)
        timing.totalScans = u64(settings.pretriggerSamples) + settings.posttriggerSamples;
    return timing;
}

}

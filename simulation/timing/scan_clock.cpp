#include "simulation/timing/scan_clock.h"

#include <algorithm>

namespace nSimulation {

tScanClock::tScanClock(const tScanTiming& programmed, tBoardTime now)
    : timing(programmed), samples(timing.samples, now), conversions(timing.convertClock),
      referenceTrigger({timing.referenceTrigger}), awaitsTrigger(timing.referenceTrigger != nullptr) {}

// The reference trigger counts only when there are enough scans before it.
tScanClock::tEvent tScanClock::takeSample(tBoardTime when, tBoardTime until) {
    switch (samples.take(when, until)) {
    case tSampleClock::tEvent::pausedSample: return tEvent::none;
    case tSampleClock::tEvent::start:
        if (awaitsTrigger && timing.pretriggerScans == 0) referenceTrigger.await(1, when);
        return tEvent::start;
    case tSampleClock::tEvent::sample: isOverrun = conversionsLeft != 0;
    }
    if (isOverrun) return tEvent::none;
    conversionsLeft = timing.conversions;
    conversions.await(timing.convertClock.isDivided ? timing.convertDelay : 1, when);
    if (awaitsTrigger && scans + 1 == timing.pretriggerScans) referenceTrigger.await(1, when);
    if (!awaitsTrigger || referenceTrigger.getTime() > when) return tEvent::sample;
    awaitsTrigger = false;
    scans = timing.pretriggerScans;
    return tEvent::triggeredSample;
}

tScanClock::tEvent tScanClock::takeConversion(tBoardTime when) {
    if (--conversionsLeft != 0) {
        conversions.await(timing.convertClock.isDivided ? timing.convertDivisor : 1, when);
        return tEvent::conversion;
    }
    ++scans;
    return tEvent::lastConversion;
}

u64 tScanClock::countComingScans(tBoardTime moment, tBoardTime until) const {
    if (timing.convertClock.signal || (awaitsTrigger && scans < timing.pretriggerScans)) return 0;
    if (awaitsTrigger) return samples.countComingSamples(std::min({moment, until, referenceTrigger.getTime()}), until);
    const u64 coming = samples.countComingSamples(moment, until);
    return timing.totalScans == 0 ? coming : std::min(coming, timing.totalScans - scans);
}

}

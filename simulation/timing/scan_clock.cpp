#include "simulation/timing/scan_clock.h"

#include <algorithm>
#include <utility>

namespace nSimulation {

tScanClock::tScanClock(const tTerminals& signals, tScanTiming programmed, tBoardTime now)
    : terminals(signals), timing(std::move(programmed)), armed(now), conversions(timing.conversions) {}

void tScanClock::start(tBoardTime now) { softwareStart = now; }

void tScanClock::begin(tBoardTime until) {
    const bool bySoftware = timing.startTrigger.source.empty();
    const tBoardTime start = bySoftware ? softwareStart : terminals.findEdge(timing.startTrigger, armed);
    if (start > until) return;
    startTime = last = start;
    if (timing.pretriggerScans == 0) triggerFrom = start;
}

tBoardTime tScanClock::findSample() const {
    if (!timing.sampleClock.isTimebase()) return terminals.findEdge(timing.sampleClock, last, timing.sampleDivisor);
    return terminals.findEdge(timing.sampleClock, last, isFirst ? timing.startDelay : timing.sampleDivisor);
}

std::span<const tBoardTime> tScanClock::next(tBoardTime until) {
    begun = 0;
    if (startTime == kNever) begin(until);
    if (startTime == kNever || isFinished() || isOverrun) return {};
    tBoardTime sample = findSample();
    while (sample < until && !terminals.isHigh(timing.pauseTrigger, sample)) {
        last = sample;
        isFirst = false;
        sample = findSample();
    }
    if (sample >= until) return {}; // signals may change at that very moment
    convert(sample);
    if (conversions.back() > until) {
        begun = static_cast<std::size_t>(std::ranges::upper_bound(conversions, until) - conversions.begin());
        return {};
    }

    noticeTrigger(sample);
    last = sample;
    isFirst = false;
    ++scans;
    if (awaitsTrigger() && scans == timing.pretriggerScans) triggerFrom = sample;
    isOverrun = !isFinished() && findSample() <= conversions.back();
    return conversions;
}

void tScanClock::convert(tBoardTime from) {
    const auto find = [&](tBoardTime after, u64 ticks) {
        return terminals.findEdge(timing.convertClock, after, timing.convertClock.isTimebase() ? ticks : 1);
    };
    u64 ticks = timing.convertDelay;
    for (tBoardTime& conversion : conversions) {
        conversion = from = from == kNever ? kNever : find(from, ticks);
        ticks = timing.convertDivisor;
    }
}

// It counts only when there are enough scans before it.
void tScanClock::noticeTrigger(tBoardTime until) {
    if (!awaitsTrigger() || triggerFrom == kNever) return;
    if (terminals.findEdge(timing.referenceTrigger, triggerFrom) > until) return;
    isTriggered = hasNewTrigger = true;
    scans = timing.pretriggerScans;
}

bool tScanClock::takeTrigger() { return std::exchange(hasNewTrigger, false); }

tBoardTime tScanClock::getNextTime() const {
    if (startTime == kNever || !timing.sampleClock.isTimebase() || !timing.convertClock.isTimebase()) return kNever;
    return findSample() +
           (timing.convertDelay + (timing.conversions - 1) * timing.convertDivisor) * timing.convertClock.tick;
}

}

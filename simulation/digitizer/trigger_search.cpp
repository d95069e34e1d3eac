#include "simulation/digitizer/trigger_search.h"

#include <algorithm>

namespace nSimulation {

using namespace nZVHSDR4QLR100::nAnalogTriggerMode;

bool tTriggerSearch::hasMode(u32 code) { return code >= kSetHysteresis && code <= kHighThreshold; }

bool tTriggerSearch::isRising() const { return trigger.triggerSlopeSetting == nZVHSDR4QLR100::nTriggerSlope::kRising; }

bool tTriggerSearch::fires(i32 code) const {
    const auto low = static_cast<i32>(trigger.lowThresholdDacCode),
               high = static_cast<i32>(trigger.highThresholdDacCode);
    const i32 level = trigger.analogTriggerModeCode == kLowThreshold ? low : high;
    switch (trigger.analogTriggerModeCode) {
    case kSetHysteresis:
    case kDefaultHysteresis: return isRising() ? code >= high : code <= low;
    case kEnteringWindow: return code >= low && code <= high;
    case kLeavingWindow: return code < low || code > high;
    default: return isRising() ? code >= level : code <= level;
    }
}

bool tTriggerSearch::arms(i32 code) const {
    switch (trigger.analogTriggerModeCode) {
    case kSetHysteresis:
    case kDefaultHysteresis:
        return isRising() ? code < static_cast<i32>(trigger.lowThresholdDacCode)
                          : code > static_cast<i32>(trigger.highThresholdDacCode);
    default: return !fires(code);
    }
}

void tTriggerSearch::restart(u64 firstCount) {
    previous = next = grantedUntil = firstCount;
    isArmed = false;
    found.reset();
    looksLeft = kMostLooks;
}

u64 tTriggerSearch::locate(u64 before, u64 after) const {
    while (after - before > 1) {
        const u64 middle = before + (after - before) / 2;
        (fires(look(middle)) ? after : before) = middle;
    }
    return after;
}

std::optional<u64> tTriggerSearch::find(u64 lastCount) {
    const u64 countsPerLook = std::max<u64>(clock.microhertz / (tCountClock::kHertz * 1000 * kLooksAMillisecond), 1);
    const u64 granted = (std::max(lastCount, grantedUntil) - grantedUntil) / countsPerLook;
    grantedUntil += granted * countsPerLook;
    looksLeft = std::min(looksLeft + granted, kMostLooks);

    // Half of the looks go to the next samples; the others are spread over what is then left.
    const u64 spread = looksLeft / 2;
    while (!found && next <= lastCount) {
        const i32 code = look(next);
        if (isArmed && fires(code)) found = locate(previous, next);
        isArmed = isArmed || arms(code);
        looksLeft -= looksLeft > 0;
        const u64 behind = (lastCount - next) / divisor;
        // Steps of uneven length, which cannot stay in step with a periodic signal.
        const u64 samples = looksLeft > spread || behind <= looksLeft ? 1 : behind / (looksLeft + 1) + looksLeft % 3;
        previous = next;
        next += std::clamp<u64>(samples, 1, std::max<u64>(behind, 1)) * divisor;
    }
    return found;
}

}

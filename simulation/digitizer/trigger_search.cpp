#include "simulation/digitizer/trigger_search.h"

#include <utility>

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
    first = previous = next = firstCount;
    isArmed = false;
    found.reset();
}

u64 tTriggerSearch::locate(u64 before, u64 after) const {
    while (after - before > 1) {
        const u64 middle = before + (after - before) / 2;
        (fires(look(middle)) ? after : before) = middle;
    }
    return after;
}

// Steps of uneven length cannot stay in step with a periodic signal.
u64 tTriggerSearch::getNextLook() const {
    const u64 seen = (next - first) / divisor, longest = 1 + 2 * (seen / kEachSeen);
    return next + (1 + (seen * 0x9E3779B97F4A7C15 >> 32) % longest) * divisor;
}

std::optional<u64> tTriggerSearch::find(u64 lastCount) {
    while (!found && next <= lastCount) {
        const i32 code = look(next);
        if (isArmed && fires(code)) found = locate(previous, next);
        isArmed = isArmed || arms(code);
        previous = std::exchange(next, getNextLook());
    }
    return found;
}

}

#include "simulation/analog_input/comparator.h"

#include "plugin/boards/analog_trigger.h"
#include "simulation/analog_input/converter.h"

#include <algorithm>

namespace nSimulation {
namespace {

using nZVQLR100::tComparatorMode;
using nZVQLR100::tComparatorSource;

constexpr tBoardTime kStep = 10'000'000, kPrecision = 100'000; // shorter pulses are not seen

}

tComparator::tComparator(tTerminals& signals, tAnalogModel& voltages, const nZVQLR100::tAnalogTriggerFields& settings,
                         const nZVQLR100::tAIScanListEntry& channel, tBoardTime now,
                         std::function<bool()> needsTriggers)
    : subsystems(signals.subsystems), event(signals.getSource(kAnalogComparisonEvent)), analog(voltages),
      inputNeedsTriggers(std::move(needsTriggers)), mode(settings.comparatorMode),
      isACCoupled(settings.acCoupling != 0 ||
                  (settings.sourceSelector == tComparatorSource::kChannel && nSimulation::isACCoupled(channel))),
      time(now) {
    constexpr double codes = nBoards::kTriggerLevels;
    double lowest = -10.0, highest = 10.0;
    if (settings.sourceSelector == tComparatorSource::kChannel) {
        terminal = static_cast<u32>(channel.firstTerminal);
        against = static_cast<u32>(channel.secondTerminal);
        // A single level counts from the middle, whatever the range of the channel is.
        highest = siValueToDouble(channel.range.maximum);
        lowest = mode == tComparatorMode::kInsideWindow ? siValueToDouble(channel.range.minimum) : -highest;
    } else {
        terminal =
            kFirstTriggerInput + static_cast<u32>(settings.sourceSelector - tComparatorSource::kFirstTriggerInput);
        against = nBoards::nTerminal::ground;
    }
    const auto toVolts = [&](u32 code) { return lowest + code / codes * (highest - lowest); };
    first = toVolts(settings.firstLevel);
    second = toVolts(settings.secondLevel);
    isHigh = decide(time);
    event.apply(isHigh, time);
    subsystems.add(*this, tKind::comparator);
}

// It looks one step ahead. Only the voltage of an output can change in the meantime, at the event of another subsystem.
void tComparator::act(tBoardTime, tBoardTime) {
    // Steps of uneven length, which cannot stay in step with a periodic signal.
    tBoardTime next = std::min(time + kStep - time / 3 % (kStep / 2), subsystems.getTarget());
    if (analog.followsOutput(terminal) || analog.followsOutput(against))
        if (const iSubsystem* const output = subsystems.findRunning(tKind::analogOutput))
            next = std::min(next, std::max(output->getNextTime(), time + kPrecision));
    if (decide(next) != isHigh) {
        for (tBoardTime before = time; next - before > kPrecision;) {
            const tBoardTime middle = before + (next - before) / 2;
            (decide(middle) == isHigh ? before : next) = middle;
        }
        event.apply(!isHigh, next);
        isHigh = !isHigh;
    }
    time = next;
}

// Crossings that nobody waits for are left out, so a start trigger costs nothing once it has come. Between the levels
// of a hysteresis, the last voltage outside of them counts, which is looked for in the last hundredth of a second.
void tComparator::advance(tBoardTime) {
    const tBoardTime target = subsystems.getTarget();
    if (time + kStep >= target || isInUse()) return;
    const tBoardTime begin = std::max(time, target - std::min(target, 1000 * kStep));
    time = target - kStep;
    for (tBoardTime past = time; past >= begin + kStep; past -= kStep)
        if (const bool level = decide(past, true); level == decide(past, false)) {
            if (level != isHigh) event.apply(level, time);
            isHigh = level;
            return;
        }
}

bool tComparator::isInUse() const {
    const auto isTriggerOfInput = [this](const tNode* node) {
        return node->isOnBoardOf(event) && node->name.starts_with(u"ai/") && node->name.ends_with(u"Trigger") &&
               !node->hasDestinations();
    };
    return inputNeedsTriggers() || !std::ranges::all_of(event.getDestinations(), isTriggerOfInput);
}

// It leaves out the time until now, in which the analog tasks of the board may have missed their trigger.
void tComparator::giveUp() {
    time = subsystems.getTarget();
    for (const tKind kind : {tKind::analogInput, tKind::analogOutput})
        if (iSubsystem* const user = subsystems.findRunning(kind)) user->giveUp();
}

// With a hysteresis the event ends at the other level than it began.
bool tComparator::decide(tBoardTime moment, bool wasHigh) const {
    const double volts = analog.getVolts(terminal, against, moment, isACCoupled);
    switch (mode) {
    case tComparatorMode::kBelow: return volts <= second;
    case tComparatorMode::kAbove: return volts >= first;
    case tComparatorMode::kInsideWindow: return volts >= second && volts <= first;
    case tComparatorMode::kAboveWithHysteresis: return volts >= (wasHigh ? second : first);
    case tComparatorMode::kBelowWithHysteresis: return volts <= (wasHigh ? first : second);
    default: return false;
    }
}

}

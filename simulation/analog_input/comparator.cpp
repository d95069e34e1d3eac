#include "simulation/analog_input/comparator.h"

#include "plugin/boards/analog_trigger.h"
#include "simulation/analog_input/converter.h"

#include <algorithm>

namespace nSimulation {
namespace {

using nZVQLR100::tComparatorMode;
using nZVQLR100::tComparatorSource;

constexpr tBoardTime kStretch = 5'000'000, kPrecision = 100'000, kLongestEvent = 4096 * kStretch;

// There is one look in each stretch of time, at a place that differs from stretch to stretch: even steps could stay in
// step with a periodic signal. Two looks are at most 10 microseconds apart.
tBoardTime getLook(u64 stretch) {
    u64 place = stretch * 0x9E3779B97F4A7C15;
    place = (place ^ place >> 32) * 0xD6E8FEB86659FD93;
    return stretch * kStretch + (place >> 32) % kStretch;
}

tBoardTime findLookAfter(tBoardTime moment) {
    const tBoardTime look = getLook(moment / kStretch);
    return look > moment ? look : getLook(moment / kStretch + 1);
}

// Gives 0 when there is none.
tBoardTime findLookBefore(tBoardTime moment) {
    const u64 stretch = moment / kStretch;
    const tBoardTime look = getLook(stretch);
    return look < moment ? look : stretch == 0 ? 0 : getLook(stretch - 1);
}

}

tComparison getComparison(const nZVQLR100::tAnalogTriggerFields& settings, const nZVQLR100::tAIScanListEntry& channel) {
    constexpr double codes = nBoards::kTriggerLevels;
    const bool isOfChannel = settings.sourceSelector == tComparatorSource::kChannel;
    double lowest = -10.0, highest = 10.0;
    if (isOfChannel) {
        // A single level counts from the middle, whatever the range of the channel is.
        highest = siValueToDouble(channel.range.maximum);
        lowest = settings.comparatorMode == tComparatorMode::kInsideWindow ? siValueToDouble(channel.range.minimum)
                                                                           : -highest;
    }
    const auto toVolts = [&](u32 code) { return lowest + code / codes * (highest - lowest); };
    const i32 input = settings.sourceSelector - tComparatorSource::kFirstTriggerInput;
    return {.terminal =
                isOfChannel ? static_cast<u32>(channel.firstTerminal) : kFirstTriggerInput + static_cast<u32>(input),
            .against = isOfChannel ? static_cast<u32>(channel.secondTerminal) : nBoards::nTerminal::ground,
            .mode = settings.comparatorMode,
            .isACCoupled = settings.acCoupling != 0 || (isOfChannel && isACCoupled(channel)),
            .first = toVolts(settings.firstLevel),
            .second = toVolts(settings.secondLevel)};
}

tComparator::tComparator(tTerminals& signals, tAnalogModel& voltages, const tComparison& wanted, tBoardTime now,
                         std::function<bool()> needsTriggers)
    : comparison(wanted), subsystems(signals.subsystems), event(signals.getSource(kAnalogComparisonEvent)),
      analog(voltages), inputNeedsTriggers(std::move(needsTriggers)) {
    isHigh = decide(now);
    event.apply(isHigh, now);
    findsChange(now);
    subsystems.add(*this, tKind::comparator);
}

void tComparator::watch(u32 terminal, u32 against, tBoardTime now) {
    comparison.terminal = terminal;
    comparison.against = against;
    if (decide(now) != isHigh) event.apply(isHigh = !isHigh, now);
    findsChange(now);
}

// A voltage that has got another course since the last event has done so at that moment. An output that it follows may
// take one update at a time.
tBoardTime tComparator::getNextTime() const {
    if (hasChanged()) return subsystems.getReached();
    if (!isInUse()) return kNever;
    const tBoardTime update = getNextUpdate();
    return update < next ? update + 1 : next;
}

// Of an output that it follows; kNever when there is none.
tBoardTime tComparator::getNextUpdate() const {
    const iSubsystem* const output = followsOutput ? subsystems.findRunning(tKind::analogOutput) : nullptr;
    return output ? output->getNextTime() : kNever;
}

bool tComparator::hasChanged() const {
    return revision != analog.getRevision() || (followsOutput && volts != getVolts(next));
}

// It need not stop for others, since it plans anew when they change the voltage. So they seldom have to stop for it.
// An output that it follows changes it so often that looks beyond the next update would be wasted.
void tComparator::act(tBoardTime when, tBoardTime) {
    tBoardTime until = std::min({subsystems.getTarget(), when + kLongestEvent, getNextUpdate()});
    if (decide(when) != isHigh) {
        event.apply(isHigh = !isHigh, when);
        until = when; // it may have been the last change that anybody needs
    }
    while (!findsChange(when) && next < until) when = next;
}

// An event that nobody uses only gets the right level. Between the levels of a hysteresis that depends on the last look
// outside of them.
void tComparator::advance(tBoardTime until) {
    if (next >= until || isInUse()) return;
    const bool before = isHigh;
    const tBoardTime last = std::max(next, findLookBefore(until));
    tBoardTime certain = last;
    while (certain > next && decide(certain, true) != decide(certain, false))
        certain = std::max(next, findLookBefore(certain));
    isHigh = decide(certain);
    if (findsChange(last) && next < until) {
        isHigh = !isHigh;
        findsChange(next);
    }
    if (isHigh != before) event.apply(isHigh, until);
}

// Plans the next look, or finds the change of the level that comes before it.
bool tComparator::findsChange(tBoardTime after) {
    revision = analog.getRevision();
    followsOutput = analog.followsOutput(comparison.terminal) || analog.followsOutput(comparison.against);
    next = findLookAfter(after);
    const bool changes = decide(next) != isHigh;
    for (tBoardTime before = after; changes && next - before > kPrecision;) {
        const tBoardTime middle = before + (next - before) / 2;
        (decide(middle) == isHigh ? before : next) = middle;
    }
    if (followsOutput) volts = getVolts(next);
    return changes;
}

// A start trigger costs nothing once it has come. The updates of an output that decide on a hysteresis cannot be looked
// up later.
bool tComparator::isInUse() const {
    const auto isTriggerOfInput = [this](const tNode* node) {
        return node->isOnBoardOf(event) && node->name.starts_with(u"ai/") && node->name.ends_with(u"Trigger") &&
               !node->hasDestinations();
    };
    return inputNeedsTriggers() || !std::ranges::all_of(event.getDestinations(), isTriggerOfInput) ||
           (hasHysteresis() && followsOutput);
}

// It leaves out the time until now, in which the analog tasks of the board may have missed their trigger.
void tComparator::giveUp() {
    next = subsystems.getTarget();
    for (const tKind kind : {tKind::analogInput, tKind::analogOutput})
        if (iSubsystem* const user = subsystems.findRunning(kind)) user->giveUp();
}

bool tComparator::hasHysteresis() const {
    return comparison.mode == tComparatorMode::kAboveWithHysteresis ||
           comparison.mode == tComparatorMode::kBelowWithHysteresis;
}

double tComparator::getVolts(tBoardTime moment) const {
    return analog.getVolts(comparison.terminal, comparison.against, moment, comparison.isACCoupled);
}

// With a hysteresis the event ends at the other level than it began.
bool tComparator::decide(tBoardTime moment, bool wasHigh) const {
    const double first = comparison.first, second = comparison.second, seen = getVolts(moment);
    switch (comparison.mode) {
    case tComparatorMode::kBelow: return seen <= second;
    case tComparatorMode::kAbove: return seen >= first;
    case tComparatorMode::kInsideWindow: return seen >= second && seen <= first;
    case tComparatorMode::kAboveWithHysteresis: return seen >= (wasHigh ? second : first);
    case tComparatorMode::kBelowWithHysteresis: return seen <= (wasHigh ? first : second);
    default: return false;
    }
}

}

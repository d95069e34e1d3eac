/*
 * Finds the converter range that holds a channel's signal and reports the limits that follow from
 * it. resolve does this for a whole set of conditions and keeps them, and commit repeats the
 * selection under the same conditions when a limit of the range changes. Both end in _take, which
 * stores the range together with its two attributes, so these stay in step. initialize has to come
 * first.
 */
#include "plugin/analog_input/channel/interval.h"

#include <cmath>

#include "framework/status/catalogue/channels.h"

namespace nZVQLX100 {
namespace {

tReport bothOf(const tAttribute<double>& first, const tAttribute<double>& second) {
    return about(first.getID())
        .value(first.getRequestedValue())
        .attributeID(second.getID())
        .value(second.getRequestedValue());
}

}

void tAIIntervalSubExpert::initialize(const tInputDevice& inputDevice, iIntervalOwner& channel,
                                      tQIOAttributeMap& attributes, tStatus2& status) {
    device = &inputDevice;
    owner = &channel;
    for (auto* attribute : _getAttributes()) attributes.addAttribute(*attribute, status);
}

std::array<nZVMEL200::tAttributeBase*, 9> tAIIntervalSubExpert::_getAttributes() {
    return {&minimum,  &maximum,   &units,           &absoluteMinimum, &absoluteMaximum,
            &rangeLow, &rangeHigh, &resolutionUnits, &resolution};
}

bool tAIIntervalSubExpert::isUpToDate(const tRangeConditions& newConditions) {
    return isResolved && newConditions == conditions &&
           std::ranges::none_of(_getAttributes(), &nZVMEL200::tAttributeBase::hasChanged);
}

void tAIIntervalSubExpert::resolve(const tRangeConditions& newConditions, tStatus2& status) {
    if (status.isFatal()) return;
    conditions = newConditions;
    isResolved = false;
    // Equal limits are refused as well. The report names the two attributes that were compared,
    // and these are the limits of the range where the user has set them.
    if (!_isOrdered()) return raise(status, kNoSuitableRange, bothOf(_getLow(), _getHigh()));
    // No range is not yet an error here, since the checks below give a more precise one when the
    // minimum or maximum lies outside the limits.
    const tSIRange* chosen = _select(status);
    if (status.isFatal()) return;

    const tExcitationFactors& excitation = conditions.excitation;
    const tInterval limits = _clipToWidestRange(conditions.limits);
    // Limits of ±0.025 with a requested factor of 3 and an actual one of 2.5 give absolute limits
    // of ±0.0625, but what is expected is accepted up to ±0.075, because _getSignal divides it by
    // the requested factor too.
    const tInterval absolute = limits.scaledBy(excitation.actual);
    absoluteMinimum.setActualValue(absolute.low);
    absoluteMaximum.setActualValue(absolute.high);
    const tInterval accepted = limits.scaledBy(excitation.requested);
    const double tolerance = 1e-7 * std::min(1.0, excitation.requested);
    owner->checkExpectedValue(minimum, accepted, tolerance, maximum.getID(), status);
    owner->checkExpectedValue(maximum, accepted, tolerance, minimum.getID(), status);
    if (!chosen) raise(status, kNoSuitableRange, bothOf(minimum, maximum));
    if (status.isFatal()) return;

    isResolved = true;
    _take(*chosen);
    const tInterval coerced = tInterval::of(range).clippedTo(limits).scaledBy(excitation.actual);
    minimum.setActualValue(coerced.low);
    maximum.setActualValue(coerced.high);
    // Reached only after success, so a failed call leaves the changes pending and isResolved
    // false.
    for (auto* attribute : _getAttributes()) attribute->markUnchanged();
    if (device->board.isPlugIn() && device->running)
        for (auto* limit : {&rangeLow, &rangeHigh}) limit->setCommittalStrategy(this);
}

// Values are compared exactly, and a fatal status makes the answer false.
bool tAIIntervalSubExpert::equals(tAIIntervalSubExpert& other, tStatus2& status) {
    const auto same = [&](auto tAIIntervalSubExpert::*attribute) {
        return (this->*attribute).getActualValue(status) == (other.*attribute).getActualValue(status);
    };
    return same(&tAIIntervalSubExpert::minimum) && same(&tAIIntervalSubExpert::maximum) &&
           same(&tAIIntervalSubExpert::units) && same(&tAIIntervalSubExpert::rangeLow) &&
           same(&tAIIntervalSubExpert::rangeHigh) && status.isNotFatal();
}

double tAIIntervalSubExpert::getGain(const tSIRange& ofRange) const {
    // 16 bits over a range of ±10 V give 20 / 65536, about 305 µV. Without hardware the same span
    // is divided by 65534.
    const double codes = std::ldexp(1.0, static_cast<int>(device->board.analogInput->bits));
    return tInterval::of(ofRange).getSpan() / (device->isWithoutHardware ? codes - 2 : codes);
}

u32 tAIIntervalSubExpert::commit(nZVMEL200::iAttribute& attribute, tStatus2& status) {
    const u32 id = attribute.getID(status);
    if (status.isNotFatal() && device->task.isSealed(status)) raise(status, kLocked, about(id));
    if (status.isFatal()) return 1;
    const tSIRange* chosen = _isOrdered() ? _select(status) : nullptr;
    // Between two runs the next compile takes the range, since the other limit may still be to come.
    const bool isRunning = device->task.isLocked(status);
    if (!chosen && isRunning) raise(status, kNotKnown, bothOf(_getLow(), _getHigh()));
    if (status.isFatal()) return 1;
    if (!isRunning) return 0;
    // The new range is taken only after the owner has applied it. On an error the old one stays in
    // force, and range has to keep describing it.
    if (tInterval::of(*chosen) != tInterval::of(range)) owner->changeRange(*chosen, status);
    if (status.isFatal()) return 1;
    _take(*chosen);
    return 0;
}

void tAIIntervalSubExpert::_take(const tSIRange& chosen) {
    range = chosen;
    const tInterval ends = tInterval::of(range);
    rangeLow.setActualValue(ends.low);
    rangeHigh.setActualValue(ends.high);
}

// What the range has to hold. What is expected is in the channel's unit, a range in that of the converter.
tInterval tAIIntervalSubExpert::_getSignal() const {
    const auto toConverter = [&](const tAttribute<double>& limit) {
        // A maximum of 0.06 with a requested factor of 3 becomes 0.02, while a rangeHigh of 0.025
        // is used as it is.
        const bool isExpected = &limit == &minimum || &limit == &maximum;
        return limit.getRequestedValue() / (isExpected ? conditions.excitation.requested : 1.0);
    };
    return tInterval::between(toConverter(_getLow()), toConverter(_getHigh()));
}

// Null when no range holds the signal. When that is because of a limit that the user has set, it is an error.
const tSIRange* tAIIntervalSubExpert::_select(tStatus2& status) const {
    if (status.isFatal()) return nullptr;
    const tInterval signal = _getSignal();
    const auto ranges = device->board.analogInput->ranges;
    if (conditions.ranges.none()) {
        raise(status, kUndefined);
        return nullptr;
    }
    if (const tSIRange* chosen = chooseRange(ranges, conditions.ranges, signal, conditions.unit)) return chosen;

    const tInterval widest = _clipToWidestRange({-HUGE_VAL, HUGE_VAL});
    const auto refuse = [&](const tAttribute<double>& limit, double value, double tInterval::*end) {
        std::vector<double> allowed;
        for (std::size_t i = 0; i < ranges.size(); ++i)
            if (conditions.ranges[i]) allowed.push_back(tInterval::of(ranges[i]).*end);
        raise(status, kValueNotAllowed, about(limit.getID()).refused(value).allowed(allowed));
    };
    constexpr auto byUser = tAttributeState::byUser;
    // A limit left at its default raises nothing here; the caller then gets null and decides
    // itself.
    if (rangeHigh.getState() == byUser && signal.high > widest.high) refuse(rangeHigh, signal.high, &tInterval::high);
    if (rangeLow.getState() == byUser && signal.low < widest.low) refuse(rangeLow, signal.low, &tInterval::low);
    return nullptr;
}

tInterval tAIIntervalSubExpert::_clipToWidestRange(const tInterval& limits) const {
    const auto ranges = device->board.analogInput->ranges; // the widest one stands first
    // The first range that the conditions allow is therefore the widest allowed. If they allow
    // none, the limits come back unchanged.
    for (std::size_t i = 0; i < ranges.size(); ++i)
        if (conditions.ranges[i]) return limits.clippedTo(tInterval::of(ranges[i]));
    return limits;
}

}

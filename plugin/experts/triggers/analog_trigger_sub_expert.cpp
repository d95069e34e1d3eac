#include "plugin/experts/triggers/analog_trigger_sub_expert.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/status/catalogue/channels.h"
#include "framework/status/catalogue/triggers.h"
#include "plugin/experts/scaling_channel_expert.h"
#include "plugin/support/text_conversion.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace nZVQLX100 {
namespace {

constexpr double kVoltsTolerance = 1e-6;

}

tAnalogTriggerSubExpert::tAnalogTriggerSubExpert(const tRouteContext& context, const tDeviceDescriptor& board,
                                                 tStatus2& status)
    : capabilities(board.getAnalogTrigger()), task(castTo<nZVMEL200::iTaskFacade>(context.task, status)),
      terminals(context.terminals), device(context.device) {
    if (!capabilities || !task) return;
    chip = createInstanceOf<iChipAnalogTriggerSubExpert>(nBoards::kChipAnalogTriggerClass, status);
    settingsStrategy.initialize(*task, device, status);
}

bool tAnalogTriggerSubExpert::isValidSource(tChannelNameAttribute& source, tStatus2& status) {
    if (!capabilities) return false;
    const auto terminal = terminals.resolve(source.getActualValue(status), device, status);
    return status.isNotFatal() && terminal.device == device &&
           std::ranges::any_of(capabilities->terminals, [&](std::string_view known) {
               return compareCaseInsensitive(terminal.name, widenBytes(known)) == 0;
           });
}

void tAnalogTriggerSubExpert::setSource(tChannelNameAttribute& source, tAttributeEnum<tCoupling>& coupling,
                                        const tTriggerSource* channel, tStatus2& status) {
    if (isValidSource(source, status))
        watchTerminal(source, coupling, status);
    else if (channel && capabilities)
        watchChannel(*channel, coupling, status);
    else
        raiseNoSource(source, status);
    pass.sourceName.set(source.getActualValue(status), source, status);
    pass.coupling.set(coupling.getActualValue(status), coupling, status);
}

void tAnalogTriggerSubExpert::raiseNoSource(tChannelNameAttribute& source, tStatus2& status) const {
    std::vector<std::u16string> allowed;
    if (capabilities)
        for (const std::string_view terminal : capabilities->terminals) allowed.push_back(widenBytes(terminal));
    tReport report;
    source.describe(report);
    raise(status, kInvalidTriggerSource, report.add(tReportKey::allowedTerminals, allowed));
}

void tAnalogTriggerSubExpert::watchTerminal(tChannelNameAttribute& source, tAttributeEnum<tCoupling>& coupling,
                                            tStatus2& status) {
    const std::u16string fullName = terminals.getFullName(source.getActualValue(status), device, status);
    if (status.isFatal()) return;
    source.setActualValue(fullName);
    coupling.setActualValue(coupling.getRequestedValue()); // it may still be that of a channel
    pass.source = {.range = {capabilities->lowest, capabilities->highest}};
    pass.sourceSelector = chip->getSourceSelector(fullName, device, terminals, status);
}

// The trigger sees the signal as the channel couples it.
void tAnalogTriggerSubExpert::watchChannel(const tTriggerSource& channel, tAttributeEnum<tCoupling>& coupling,
                                           tStatus2& status) {
    if (status.isFatal()) return;
    if (!coupling.isDefault() && coupling.getActualValue() != channel.coupling) {
        tReport report;
        coupling.describe(report);
        report.attributeID(kCoupling).value(channel.coupling);
        return raise(status, kTriggerCircuitConflict, report);
    }
    coupling.setActualValue(channel.coupling);
    pass.source = channel;
    pass.sourceSelector = nZVQLR100::tComparatorSource::kChannel;
}

tAnalogTriggerSubExpert::tReach tAnalogTriggerSubExpert::getReach(tStatus2& status) const {
    if (status.isNotFatal() && !pass.source.range.hasWidth(status)) raise(status, kUndefined);
    const tLimits volts = getReachedVolts(pass.source.range, status);
    tLimits users = volts;
    u32 isReversed = 0;
    if (pass.source.scaler) users = scaleLimits(*pass.source.scaler, volts, isReversed);
    if (users.low > users.high) std::swap(users.low, users.high);
    return {volts, users, isReversed != 0};
}

void tAnalogTriggerSubExpert::raiseOutOfRange(tAttribute<double>& attribute, const tLimits& allowed,
                                              const tReach& reach, tStatus2& status) {
    tStatus2 noChannel;
    if (!pass.source.channelName.empty())
        if (auto* channel = findChannelExpert(task, pass.source.channelName, noChannel))
            _reportScaledRangeError(attribute, *channel, reach.volts, allowed, reach.isReversed, true, status);
    raise(status, kValueNotAllowed,
          attribute.refused().between(allowed.low, allowed.high).onChannel(pass.sourceName.get()));
}

std::pair<u32, double> tAnalogTriggerSubExpert::coerce(double volts, const f64kRange& range, tStatus2& status) const {
    const tComparatorLevel level = getNearestLevel(volts, range, status);
    return {level.code, pass.source.toUser(level.volts, status)};
}

void tAnalogTriggerSubExpert::setEdge(const tLevelAttributes& trigger, tStatus2& status) {
    const tTriggerSource& source = pass.source;
    const tReach reach = getReach(status);
    // Here the converter is stretched as far below zero as above it.
    const f64kRange range{-source.range.getMaximum(status), source.range.maximum};
    if (status.isFatal()) return;

    const double wanted = trigger.level.getRequestedValue();
    const auto [volts, isReversed] = source.toVolts(wanted);
    if (!reach.volts.contain(volts, kVoltsTolerance)) return raiseOutOfRange(trigger.level, reach.users, reach, status);

    const bool isAbove = trigger.active == tActiveLevel::above;
    const double hysteresis = trigger.hysteresis.getRequestedValue();
    const double distance = hysteresis < 0.0 ? 0.0 : hysteresis; // what is not a number stays so
    const double back = source.toVolts(isAbove ? wanted - distance : wanted + distance).value;
    if (!reach.volts.contain(back, kVoltsTolerance))
        return raiseOutOfRange(trigger.hysteresis,
                               {0.0, isAbove ? wanted - reach.users.low : reach.users.high - wanted}, reach, status);

    const auto [level, reached] = coerce(volts, range, status);
    const auto [hysteresisLevel, reachedBack] = coerce(back, range, status);
    if (status.isFatal()) return;
    trigger.level.setActualValue(reached);
    trigger.hysteresis.setActualValue(std::abs(reached - reachedBack));

    pass.kind.set(tKind::level, trigger.type, status);
    pass.active.set(isAbove != isReversed ? tActiveLevel::above : tActiveLevel::below, trigger.condition, status);
    pass.level.set(level, trigger.level, status);
    pass.hysteresisLevel.set(hysteresisLevel, trigger.hysteresis, status);
}

void tAnalogTriggerSubExpert::setWindow(const tWindowAttributes& trigger, tStatus2& status) {
    const tTriggerSource& source = pass.source;
    const tReach reach = getReach(status);
    if (status.isFatal()) return;

    const double top = trigger.top.getRequestedValue(), bottom = trigger.bottom.getRequestedValue();
    if (top <= bottom)
        return raise(status, kNoSuitableRange,
                     about(trigger.top.getID()).value(top).attributeID(trigger.bottom.getID()).value(bottom));
    const auto [topVolts, isReversed] = source.toVolts(top);
    if (!reach.volts.contain(topVolts, kVoltsTolerance))
        return raiseOutOfRange(trigger.top, reach.users, reach, status);
    const double bottomVolts = source.toVolts(bottom).value;
    if (!reach.volts.contain(bottomVolts)) return raiseOutOfRange(trigger.bottom, reach.users, reach, status);

    const auto [topLevel, reachedTop] = coerce(topVolts, source.range, status);
    const auto [bottomLevel, reachedBottom] = coerce(bottomVolts, source.range, status);
    if (status.isFatal()) return;
    trigger.top.setActualValue(reachedTop);
    trigger.bottom.setActualValue(reachedBottom);

    pass.kind.set(tKind::window, trigger.type, status);
    (isReversed ? pass.windowBottom : pass.windowTop).set(topLevel, trigger.top, status);
    (isReversed ? pass.windowTop : pass.windowBottom).set(bottomLevel, trigger.bottom, status);
}

void tAnalogTriggerSubExpert::compile(tStatus2& status) {
    const tPass agreed = std::exchange(pass, {});
    if (status.isFatal()) return;
    if (agreed.kind.get() == tKind::none) return settingsStrategy.release(status);
    const tComparison comparison =
        agreed.kind.get() == tKind::window
            ? compareWithWindow(agreed.windowTop.get(), agreed.windowBottom.get())
            : compareWithLevel(agreed.active.get(), agreed.level.get(), agreed.hysteresisLevel.get());

    auto& settings = settingsStrategy.getSettings();
    settings.sourceSelector = static_cast<i32>(agreed.sourceSelector);
    settings.comparatorMode = comparison.mode;
    settings.firstLevel = comparison.firstLevel;
    settings.secondLevel = comparison.secondLevel;
    settings.channelIndex = agreed.source.channelIndex;
    settings.acCoupling = agreed.coupling.get() == tCoupling::ac;
    settingsStrategy.commit(status);
}

void tAnalogTriggerSubExpert::addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    settingsStrategy.addControlOperation(tControlOperation::kCommit, operations, status);
}

void tAnalogTriggerSubExpert::addUncommitControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    settingsStrategy.addControlOperation(tControlOperation::kUncommit, operations, status);
}

void tAnalogTriggerSubExpert::addStartControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    settingsStrategy.addControlOperation(tControlOperation::kPrepareStart, operations, status);
}

}

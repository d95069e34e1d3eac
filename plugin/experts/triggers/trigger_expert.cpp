#include "plugin/experts/triggers/trigger_expert.h"

#include "framework/attributes/catalogue/triggers.h"
#include "framework/status/catalogue/triggers.h"

namespace nZVQLX100 {

void tTriggerExpert::release(tStatus2& status) {
    getInputRouteExpert().releaseRoute(status);
    outputRoute.releaseRoute(status);
}

void tTriggerExpert::addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    getInputRouteExpert().addCommitControlOperation(operations, status);
    outputRoute.addCommitControlOperation(operations, status);
}

void tTriggerExpert::addUncommitControlOperations(tControlOperationAdder& operations, tStatus2& status) {
    outputRoute.addUncommitControlOperation(operations, status);
    getInputRouteExpert().addUncommitControlOperation(operations, status);
}

template <class Kind>
tAnalogTriggerExpert<Kind>::tAnalogTriggerExpert(const tRouteContext& context, const tTriggerIDs& ids,
                                                 std::u16string_view terminalName, tAnalogTriggerSubExpert& shared,
                                                 tStatus2& status)
    : tTriggerExpert(ids.type), comparator(shared), ownTerminal(terminalName),
      inputRoute(Kind::makeInputRoute(context, ids, status)), source(ids.source), condition(ids.condition),
      level(ids.level), hysteresis(ids.hysteresis), coupling(ids.coupling), windowSource(ids.windowSource),
      windowCondition(ids.windowCondition), windowTop(ids.windowTop), windowBottom(ids.windowBottom),
      windowCoupling(ids.windowCoupling), terminal(ids.terminal) {
    outputRoute.initialize(context, ids.destinations, status);
    context.attributes.addAttributes({&type, &terminal}, status);
    for (auto* attribute : getAnalogAttributes()) context.attributes.addAttribute(*attribute, status);
    terminal.setDefaultValue(context.terminals.getFullName(ownTerminal, context.device, status), status);
}

template <class Kind> std::array<nZVMEL200::tAttributeBase*, 10> tAnalogTriggerExpert<Kind>::getAnalogAttributes() {
    return {&source,       &condition,       &level,     &hysteresis,   &coupling,
            &windowSource, &windowCondition, &windowTop, &windowBottom, &windowCoupling};
}

template <class Kind> tChannelNameAttribute* tAnalogTriggerExpert<Kind>::_attributeForTriggerType(tStatus2& status) {
    const tTriggerType wanted = type.getType(status);
    if (status.isFatal() || (wanted != Kind::kAnalog && wanted != tTriggerType::analogWindow)) return nullptr;
    auto& used = wanted == Kind::kAnalog ? source : windowSource;
    const bool isTerminal = comparator.isValidSource(used, status);
    return isTerminal || status.isFatal() ? nullptr : &used;
}

template <class Kind>
void tAnalogTriggerExpert<Kind>::compile(tTimingAttribute& timing, const tTriggerSource* channel, tStatus2& status) {
    const tTriggerType wanted = type.getType(status);
    checkComparator(status);
    if (status.isFatal()) return;
    switch (wanted) {
    case tTriggerType::none:
        inputRoute.routeToDestination(Kind::kNoTrigger, ownTerminal, tSignalModifiers::kNone, status);
        break;
    case Kind::kDigital: compileDigital(status); break;
    case Kind::kAnalog: compileLevel(channel, status); break;
    case tTriggerType::analogWindow: compileWindow(channel, status); break;
    case Kind::kIgnored: inputRoute.releaseRoute(status); break; // no range lets a user choose it
    default: return raise(status, kUndefined, about(type.getID()).value(type.getActualValue()));
    }
    if (wanted != tTriggerType::none && timing.getActualValue(status) == tSampleTimingType::onDemand) {
        tReport report;
        type.describe(report);
        timing.describe(report);
        raise(status, kTriggerOnDemand, report);
    }
    outputRoute.setDestinationTerminal(
        ownTerminal, tSignalModifiers::kNone,
        wanted == Kind::kDigital ? inputRoute.getExternalTerminal(status) : std::u16string_view(), status);
}

// Without a comparator the user may not set what it would need, even if the trigger is none of its own.
template <class Kind> void tAnalogTriggerExpert<Kind>::checkComparator(tStatus2& status) {
    if (comparator.isAvailable()) return;
    tReport report;
    for (auto* attribute : getAnalogAttributes())
        if (!attribute->isDefault()) attribute->describe(report);
    if (!report.getItems().empty()) raise(status, kNoAnalogTriggers, report);
}

template <class Kind> void tAnalogTriggerExpert<Kind>::compileLevel(const tTriggerSource* channel, tStatus2& status) {
    const tActiveLevel active = Kind::getActiveLevel(condition.getActualValue(status));
    comparator.setSource(source, coupling, channel, status);
    comparator.setEdge({type, condition, active, level, hysteresis}, status);
    inputRoute.routeToDestination(nTerminals::kAnalogComparisonEvent, ownTerminal, tSignalModifiers::kNone, status);
}

// The comparator always looks for the inside of the window; for the outside its signal is inverted on its way.
template <class Kind> void tAnalogTriggerExpert<Kind>::compileWindow(const tTriggerSource* channel, tStatus2& status) {
    comparator.setSource(windowSource, windowCoupling, channel, status);
    comparator.setWindow({type, windowTop, windowBottom}, status);
    const bool isOutside = windowCondition.getActualValue(status) == Kind::kOutside;
    inputRoute.routeToDestination(nTerminals::kAnalogComparisonEvent, ownTerminal,
                                  isOutside ? tSignalModifiers::kInverted : tSignalModifiers::kNone, status);
}

template <class Kind> void tAnalogTriggerExpert<Kind>::compileDigital(tStatus2& status) {
    auto& digitalSource = inputRoute.getSource();
    if (digitalSource.getActualValue(status).empty())
        return raise(status, kTriggerSourceMissing, about(digitalSource.getID()));
    Kind::routeDigital(inputRoute, ownTerminal, status);
}

template class tAnalogTriggerExpert<tEdgeKind>;
template class tAnalogTriggerExpert<tLevelKind>;

}

/*
 * Routes one signal to the terminals listed in an attribute, and handles the terminal through
 * which the signal itself comes in by a separate terminal operation. setDestinationTerminal splits
 * the list between the two, and release, commit and uncommit then act on both. The initialization
 * must come first, since it creates the route and the attribute that the other methods use.
 */
#include "plugin/experts/routes/output_route_expert.h"

#include "framework/attributes/catalogue/timing.h"

REGISTER_CLASS(nZVQLX100, tOutputRouteExpert);

namespace nZVQLX100 {

void tOutputRouteExpert::initialize(const tRouteContext& context, u32 destinationsID, tStatus2& status) {
    if (status.isFatal()) return;
    _initialize(context, status);
    destinations.emplace(destinationsID);
    context.attributes.addAttribute(*destinations, status);
    if (tRouteSpecifier* route = _getRoute(status)) route->attachAttributeToDestination(destinationsID, status);
    if (auto* manager = castToPrimitiveSettingsManager(context.task, status))
        terminalOperation.initialize(*manager, status);
    terminalOperation.setDefaultDevice(context.device, status);
    terminalOperation.attachAttribute(destinationsID, status);
}

void tOutputRouteExpert::setDestinationTerminal(std::u16string_view source, u32 signalModifiers,
                                                std::u16string_view operationTerminal, tStatus2& status) {
    // This also protects the access to destinations below, which holds no attribute before the
    // initialization.
    if (!_getRoute(status)) return;
    tTexts fullNames, routed;
    bool isOperated = false;
    for (const std::u16string_view terminal : destinations->getActualValue(status)) {
        if (terminal.empty()) continue;
        fullNames.push_back(_getFullName(terminal, status));
        // With A, an empty name and B in the list and B as operationTerminal, fullNames receives A
        // and B, but routed only A.
        if (isSameTerminal(terminal, operationTerminal, status))
            isOperated = true;
        else
            routed.push_back(fullNames.back());
    }
    // On a failed lookup the attribute keeps the user's names, and neither the operation nor the
    // route is touched.
    if (status.isFatal()) return;
    destinations->setActualValue(std::move(fullNames));

    if (isOperated) {
        terminalOperation.setTerminal(operationTerminal, status);
        terminalOperation.compile(status);
    } else {
        // An earlier call may have set up the operation for a terminal that is no longer in the
        // list.
        terminalOperation.release(status);
    }
    // The list may be empty, when the operated terminal is the only one chosen. The call is made
    // all the same, so that destinations of an earlier call are replaced.
    routeToDestinations(source, routed, signalModifiers, status);
}

void tOutputRouteExpert::releaseRoute(tStatus2& status) {
    terminalOperation.release(status);
    tRouteExpert::releaseRoute(status);
}

void tOutputRouteExpert::addCommitControlOperation(tControlOperationAdder& operations, tStatus2& status) {
    // The operation and the route are asked separately, because either may have something to
    // commit without the other.
    if (terminalOperation.expectsControlOperations(status))
        operations.add(terminalOperation.getCommitControlOperation(status), status);
    tRouteExpert::addCommitControlOperation(operations, status);
}

void tOutputRouteExpert::addUncommitControlOperation(tControlOperationAdder& operations, tStatus2& status) {
    if (terminalOperation.expectsControlOperations(status))
        operations.add(terminalOperation.getUncommitControlOperation(status), status);
    tRouteExpert::addUncommitControlOperation(operations, status);
}

tInvertibleOutputRouteExpert::tInvertibleOutputRouteExpert(const tRouteContext& context, tStatus2& status) {
    // The constructor does the whole initialization, so the owner must not call initialize again.
    initialize(context, kHoldCompleteDestinations, status);
    context.attributes.addAttribute(polarity, status);
    if (tRouteSpecifier* route = _getRoute(status)) route->attachAttributeToPolarity(polarity.getID(), status);
}

void tInvertibleOutputRouteExpert::setDestinationTerminalWithPolarity(std::u16string_view source, tStatus2& status) {
    const bool isInverted = polarity.getActualValue(status) == tPolarity::activeLow;
    // The empty operation terminal says that the signal does not come in from outside.
    setDestinationTerminal(source, isInverted ? tSignalModifiers::kInverted : tSignalModifiers::kNone, {}, status);
}

}

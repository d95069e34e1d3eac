/*
 * Makes routes whose source is named by an attribute, and inverts the signal where an edge or
 * level asks for it. routeFromSource first brings the source up to date, then sets destination and
 * modifiers and compiles the route. The source is resolved again only if the attribute or
 * routeChanged says so; the base class sets that flag whenever it gives the route another source
 * or releases it. The variants work out the modifiers and leave the routing to the base classes.
 */
#include "plugin/experts/routes/input_route_expert.h"

#include "framework/attributes/catalogue/triggers.h"

namespace nZVQLX100 {
namespace {

constexpr u32 invertedIf(bool condition) { return condition ? tSignalModifiers::kInverted : tSignalModifiers::kNone; }
// kInverted becomes kNone, and any other value becomes kInverted. The value is compared as a
// whole, so the result is one of these two.
constexpr u32 inverted(u32 signalModifiers) { return invertedIf(signalModifiers != tSignalModifiers::kInverted); }

}

tInputRouteExpert::tInputRouteExpert(const tRouteContext& context, u32 sourceID, bool onboard, tStatus2& status)
    : tRouteExpert(context, status), source(sourceID), acceptsOnboard(onboard) {
    context.attributes.addAttribute(source, status);
    if (tRouteSpecifier* route = _getRoute(status)) route->attachAttributeToSource(sourceID, status);
}

void tInputRouteExpert::routeFromSource(std::u16string_view destination, u32 signalModifiers, tStatus2& status) {
    tRouteSpecifier* route = _getRoute(status);
    if (!route) return;
    // The destination and modifiers below are set on every call, since they come from the caller
    // and may differ each time.
    if (source.hasChanged() || routeChanged) resolveSource(*route, status);
    route->setDestination(destination, status);
    route->setSignalModifiers(signalModifiers, status);
    route->compile(status);
}

void tInputRouteExpert::resolveSource(tRouteSpecifier& route, tStatus2& status) {
    const auto& wanted = source.getActualValue(status);
    // The default is written into the attribute itself, so that the route, the expansion below and
    // later readers all see a real terminal instead of a placeholder.
    if (status.isNotFatal() && standsForDefault(wanted)) source.setActualValue(source.getDefaultValue());
    route.setSource(source.getActualValue(status), status);
    _expandSource(status);
    if (status.isFatal()) return;
    // The marks are cleared last, after the writes to the attribute above, and only on success.
    // After a failure the next routeFromSource therefore resolves the source again.
    source.markUnchanged();
    routeChanged = false;
}

void tInputRouteExpert::_expandSource(tStatus2& status) {
    std::u16string fullName = _getFullName(source.getActualValue(status), status);
    // A failed lookup leaves the name in the attribute as it was.
    if (status.isNotFatal()) source.setActualValue(std::move(fullName));
}

bool tInputRouteExpert::standsForDefault(std::u16string_view terminal) const {
    return acceptsOnboard && (terminal.empty() || compareCaseInsensitive(terminal, u"OnboardClock") == 0);
}

bool tInputRouteExpert::isSourceValid(tStatus2& status) {
    return _isValidSource(source.getActualValue(status), status);
}

bool tInputRouteExpert::_isValidSource(std::u16string_view terminal, tStatus2& status) {
    if (status.isFatal()) return false;
    // The second test is needed once resolveSource has run: "OnboardClock" has then been replaced
    // by the default's full name, which standsForDefault no longer recognizes.
    return standsForDefault(terminal) || isSameTerminal(terminal, source.getDefaultValue(), status);
}

std::u16string_view tInputRouteExpert::getExternalTerminal(tStatus2& status) {
    // Without acceptsOnboard even the default source counts as external. On an error isSourceValid
    // is false, and the attribute's value is returned.
    if (acceptsOnboard && isSourceValid(status)) return {};
    return source.getActualValue(status);
}

tEdgeInvertibleInputRouteExpert::tEdgeInvertibleInputRouteExpert(const tRouteContext& context, u32 sourceID, u32 edgeID,
                                                                 bool onboard, tStatus2& status)
    : tInputRouteExpert(context, sourceID, onboard, status), edge(edgeID) {
    context.attributes.addAttribute(edge, status);
    if (tRouteSpecifier* route = _getRoute(status)) route->attachAttributeToPolarity(edgeID, status);
}

u32 tEdgeInvertibleInputRouteExpert::getModifiers(tStatus2& status) {
    return invertedIf(edge.getActualValue(status) == tEdge::falling);
}

void tEdgeInvertibleInputRouteExpert::routeFromSourceWithEdge(std::u16string_view destination, tStatus2& status) {
    routeFromSource(destination, getModifiers(status), status);
}

void tEdgeInvertibleInputRouteExpert::routeToDestinationWithEdge(std::u16string_view newSource,
                                                                 std::u16string_view destination, tStatus2& status) {
    routeToDestination(newSource, destination, getModifiers(status), status);
    // The route now starts at newSource, but it is the attribute's own terminal that is expanded
    // here. The next routeFromSource returns to that terminal, because routeToDestination has set
    // routeChanged.
    _expandSource(status);
}

tLevelInvertibleInputRouteExpert::tLevelInvertibleInputRouteExpert(const tRouteContext& context, tStatus2& status)
    : tInputRouteExpert(context, kPauseTriggerDigitalSource, false, status) {
    context.attributes.addAttribute(level, status);
    if (tRouteSpecifier* route = _getRoute(status)) route->attachAttributeToPolarity(level.getID(), status);
}

void tLevelInvertibleInputRouteExpert::routeToDestination(std::u16string_view newSource,
                                                          std::u16string_view destination, u32 signalModifiers,
                                                          tStatus2& status) {
    // Callers pass modifiers as if the board paused on high: kNone reaches the route as kInverted,
    // and kInverted as kNone.
    tInputRouteExpert::routeToDestination(newSource, destination, inverted(signalModifiers), status);
}

void tLevelInvertibleInputRouteExpert::routeFromSource(std::u16string_view destination, u32 signalModifiers,
                                                       tStatus2& status) {
    tInputRouteExpert::routeFromSource(destination, inverted(signalModifiers), status);
}

void tLevelInvertibleInputRouteExpert::routeFromSourceWithLevel(std::u16string_view destination, tStatus2& status) {
    const bool isLow = level.getActualValue(status) == tLevel::low;
    // The base version is called on purpose. This class's own override would invert once more, and
    // the low level would arrive inverted.
    tInputRouteExpert::routeFromSource(destination, invertedIf(!isLow), status);
}

}

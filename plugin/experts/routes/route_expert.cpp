/*
 * Keeps one route specifier inside a strategy object and sets, compiles and releases it for the
 * derived experts. _initialize creates the strategy, and the methods that work on the route obtain
 * it from _getRoute and do nothing when that returns null. routeChanged tells derived classes that
 * the route may no longer have the source their attribute names.
 */
#include "plugin/experts/routes/route_expert.h"

REGISTER_CLASS(nZVQLX100, iRouteSpecifierStrategy);
REGISTER_CLASS(nZVQLX100, iRouteSpecifierStrategyParamBlock);
REGISTER_CLASS(nZVQLX100, tMRURouteSpecifierStrategy);
REGISTER_CLASS(nZVQLX100, tMRURouteSpecifierStrategyParamBlock);

namespace nZVQLX100 {

void tRouteExpert::_initialize(const tRouteContext& context, tStatus2& status) {
    if (status.isFatal()) return;
    device = context.device;
    terminals = &context.terminals;
    if (!context.parameterBlock) return raise(status, kUndefined);
    // The block is only checked for its class, and nothing is read from it here. Both checks come
    // before the strategy is created, so a refused block leaves the expert without a route.
    if (!castTo<tMRURouteSpecifierStrategyParamBlock>(context.parameterBlock)) return raise(status, kWrongInterface);

    strategy.reset(new tMRURouteSpecifierStrategy);
    strategy->initialize(context.task, status);
    tRouteSpecifier& route = strategy->getRoute();
    route.setDefaultDevice(device, status);
    route.setErrorOnIdenticalTerminals(true, status);
}

tRouteSpecifier* tRouteExpert::_getRoute(tStatus2& status) {
    // This test comes first, so that an earlier error is not followed by kInternal.
    if (status.isFatal()) return nullptr;
    if (strategy) return &strategy->getRoute();
    raise(status, kInternal);
    return nullptr;
}

void tRouteExpert::routeToDestination(std::u16string_view source, std::u16string_view destination, u32 signalModifiers,
                                      tStatus2& status) {
    // The qualified call bypasses overrides of routeToDestinations, so a derived class that
    // overrides both methods does not treat the signal twice.
    tRouteExpert::routeToDestinations(source, {destination}, signalModifiers, status);
}

void tRouteExpert::routeToDestinations(std::u16string_view source, const tTexts& destinations, u32 signalModifiers,
                                       tStatus2& status) {
    tRouteSpecifier* route = _getRoute(status);
    if (!route) return;
    // The flag is set before the route is touched, so it holds even if a step below fails. A
    // derived class then sets its own source again next time.
    routeChanged = true;
    route->setSource(source, status);
    route->setDestinations(destinations, status);
    route->setSignalModifiers(signalModifiers, status);
    route->compile(status);
}

void tRouteExpert::releaseRoute(tStatus2& status) {
    if (tRouteSpecifier* route = _getRoute(status)) {
        route->release(status);
        // A released route needs its source set anew, even if the attribute has not changed.
        routeChanged = true;
    }
}

void tRouteExpert::addCommitControlOperation(tControlOperationAdder& operations, tStatus2& status) {
    const tRouteSpecifier* route = _getRoute(status);
    if (route && route->expectsControlOperations(status))
        operations.add(route->getCommitControlOperation(status), status);
}

void tRouteExpert::addUncommitControlOperation(tControlOperationAdder& operations, tStatus2& status) {
    const tRouteSpecifier* route = _getRoute(status);
    if (route && route->expectsControlOperations(status))
        operations.add(route->getUncommitControlOperation(status), status);
}

void collectCommitOperations(tRouteExperts routes, tControlOperationAdder& operations, tStatus2& status) {
    for (tRouteExpert* route : routes)
        if (route) route->addCommitControlOperation(operations, status);
}

void collectUncommitOperations(tRouteExperts routes, tControlOperationAdder& operations, tStatus2& status) {
    // Undoing runs backwards: routes A, B and C are committed as A, B, C and uncommitted as C, B,
    // A.
    for (auto route = routes.rbegin(); route != routes.rend(); ++route)
        if (*route) (*route)->addUncommitControlOperation(operations, status);
}

}

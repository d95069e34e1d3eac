/*
 * Ties the terminal attribute to the destination of a counter's output route, and makes or
 * releases that route on request.
 */
#include "plugin/digital/frequency_output/output_route_expert.h"

namespace nZVQLX100 {

tTarskCtrOutputRouteExpert::tTarskCtrOutputRouteExpert(const tRouteContext& context, tStatus2& status)
    : tRouteExpert(context, status) {
    context.attributes.addAttribute(terminal, status);
    if (tRouteSpecifier* route = _getRoute(status)) route->attachAttributeToDestination(terminal.getID(), status);
}

void tTarskCtrOutputRouteExpert::routeFromSource(std::u16string_view source, u32 signalModifiers, tStatus2& status) {
    if (status.isFatal()) return;
    const std::u16string fullName = _getFullName(terminal.getRequestedValue(), status);
    if (status.isFatal()) return;
    // Written only once the name is resolved, so a failure leaves the earlier actual value in
    // place.
    terminal.setActualValue(fullName);
    if (fullName.empty())
        releaseRoute(status);
    else
        routeToDestination(source, fullName, signalModifiers, status);
}

}

#include "framework/routing/route_specifier.h"

#include "framework/status/report.h"

namespace nZVMRU220 {

void tRouteSpecifier::compile(tStatus2& status) {
    if (status.isFatal()) return;
    if (source.empty() || destinations.empty()) return release(status);
    if (modifiers != tSignalModifiers::kNone && modifiers != tSignalModifiers::kInverted)
        return raise(status, kValueNotAllowed, about(polarityAttribute).refused(modifiers));

    tRouteFields route{.source = _find(source, tRouteEnd::source, sourceAttribute, status),
                       .destinations = {},
                       .signalModifiers = modifiers};
    for (const auto& name : destinations) {
        tTerminal destination = _find(name, tRouteEnd::destination, destinationAttribute, status);
        if (status.isFatal()) return;
        if (destination != route.source)
            route.destinations.push_back(std::move(destination));
        else if (refusesIdentical)
            return raise(status, kValueNotAllowed,
                         conflict(sourceAttribute, source).with(destinationAttribute, name.getText()));
    }
    if (route.destinations.empty()) return release(status);
    _claim(std::move(route), status);
}

}

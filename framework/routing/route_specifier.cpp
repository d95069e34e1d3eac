#include "framework/routing/route_specifier.h"

#include "framework/status/report.h"

namespace nZVMRU220 {

namespace {

// By the attribute that names it, or else as a terminal.
void describeEnd(u32 attribute, std::u16string_view name, tReport& report) {
    if (attribute != 0)
        report.with(attribute, name);
    else
        report.add(tReportKey::terminal, name);
}

}

void tRouteSpecifier::compile(tStatus2& status) {
    if (status.isFatal() || !compiles) return;
    if (source.empty() || destinations.empty()) return release(status);
    if (modifiers != tSignalModifiers::kNone && modifiers != tSignalModifiers::kInverted)
        return raise(status, kValueNotAllowed, about(polarityAttribute).refused(modifiers));

    tRouteFields route{.source = _find(source, tRouteEnd::source, sourceAttribute, status),
                       .destinations = {},
                       .signalModifiers = modifiers};
    for (const auto& name : destinations) {
        tTerminal destination = _find(name, tRouteEnd::destination, destinationAttribute, status);
        if (status.isFatal()) return;
        const bool isIdentical = destination == route.source;
        if (isIdentical ? refusesIdentical : !_hasPath(route.source, destination, status)) {
            tReport report;
            describeEnd(sourceAttribute, source, report);
            describeEnd(destinationAttribute, name, report);
            return raise(status, kValueNotAllowed, report);
        }
        if (!isIdentical) route.destinations.push_back(std::move(destination));
    }
    if (route.destinations.empty()) return release(status);
    _claim(std::move(route), status);
}

}

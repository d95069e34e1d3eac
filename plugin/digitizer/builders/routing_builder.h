#pragma once
// The base of the builders that set the open end of a route.

#include "plugin/digitizer/builders/builder.h"
#include "plugin/digitizer/builders/route_table.h"
#include "plugin/digitizer/builders/terminal_names.h"

namespace nZVHSDE4QLR100 {

struct tRoutingBuilder : tBuilder {
    using tBuilder::tBuilder;

    void connect(std::u16string_view source, tRoute route, tStatus2& status) const {
        routes[route].setSource(source, status);
        routes[route].compile(status);
    }
    void connect(tRoute route, const tTexts& destinations, tStatus2& status) const {
        routes[route].setDestinations(destinations, status);
        routes[route].compile(status);
    }
    bool terminalNameIs(std::u16string_view name, std::u16string_view known, tStatus2& status) const {
        return terminalNamesMatch(name, known, capabilities, deviceGuid, terminalUtilities, status);
    }
    std::optional<u32> findTerminal(std::u16string_view name, tCodeTable<std::u16string_view> table,
                                    tStatus2& status) const {
        for (const auto& row : table)
            if (terminalNameIs(name, row.value, status)) return row.code;
        return std::nullopt;
    }
};

// trigger_input_builders.cpp
void wireScopeTriggerInputs(tWiring& wiring);
void wireSynchronizedTriggerInputs(tWiring& wiring);
void addSyncEdgeBuilders(tWiring& wiring);

}

#pragma once
// A route on its way to the kernel side. The connection is made by the commit operation of its primitive and undone by
// the uncommit operation.

#include "framework/routing/signal_modifiers.h"
#include "framework/routing/terminal_utilities.h"
#include "framework/runtime/settings.h"

namespace nZVMRU220 {

struct tRouteFields {
    // If the source has no name, nothing is connected: the destinations are only switched to outputs.
    tTerminal source;
    std::vector<tTerminal> destinations;
    u32 signalModifiers = tSignalModifiers::kNone;

    template <class List> void external(List& list) { list(source, destinations, signalModifiers); }
};

class tRouteSettings final : public tSettings<tRouteSettings, tRouteFields> {};

inline constexpr std::string_view kRouteSupervisorClass = "nZVMRU220::tRouteSupervisor";

}

DECLARE_IDENTITY(nZVMRU220::tRouteSettings);

#include "simulation/routing/route_supervisor.h"

#include "framework/runtime/control_operation.h"
#include "framework/runtime/primitive_supervisor.h"
#include "framework/status/always.h"
#include "simulation/supervisors/sent_settings.h"

#include <utility>

namespace nSimulation {

void tRouteSupervisor::setSettings(std::span<const u8> externalForm, tStatus2& status) {
    const auto sent = readSettings<nZVMRU220::tRouteFields>(externalForm, status);
    if (status.isNotFatal()) route = sent;
}

tRouteSupervisor::~tRouteSupervisor() {
    tStatus2 dropped;
    disconnect(dropped);
}

void tRouteSupervisor::control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock*,
                               tStatus2& status) {
    if (request == nZVMRL100::tPhase::kReserve) checkTerminals(status);
    if (request == tControlOperation::kCommit) connect(status);
    if (request == tControlOperation::kUncommit) disconnect(status);
}

// A task is refused before any of its routes is made, so that running tasks see nothing of it.
void tRouteSupervisor::checkTerminals(tStatus2& status) {
    for (const auto& terminal : route.destinations) {
        tStatus2 unplugged; // which connecting reports
        tBoard* const board = computer.findBoard(terminal.device, unplugged);
        if (!board) continue;
        const std::lock_guard guard(board->lock);
        board->router.check(terminal.name, {route.source, route.signalModifiers}, status);
    }
}

// It connects all terminals or none.
void tRouteSupervisor::connect(tStatus2& status) {
    disconnect(status);
    connection = {route.source, route.signalModifiers};
    connected.reserve(route.destinations.size());
    for (auto terminal : route.destinations) {
        tBoard* board = computer.findBoard(terminal.device, status);
        if (!board) break;
        const std::lock_guard guard(board->lock);
        board->log.run({tRequest::tReceiver::router, tControlOperation::kCommit}, status,
                       [&](tStatus2& own) { board->router.connect(terminal.name, connection, own); });
        if (status.isFatal()) break;
        connected.push_back(std::move(terminal));
    }
    if (status.isNotFatal()) return;
    tStatus2 dropped; // the caller learns why connecting failed
    disconnect(dropped);
}

void tRouteSupervisor::disconnect(tStatus2& status) {
    for (const auto& terminal : std::exchange(connected, {}))
        always(status, [&](tStatus2& own) {
            tBoard* board = computer.findBoard(terminal.device, own);
            if (!board) return;
            const std::lock_guard guard(board->lock);
            board->log.run({tRequest::tReceiver::router, tControlOperation::kUncommit}, own,
                           [&](tStatus2&) { board->router.disconnect(terminal.name, connection); });
        });
}

}

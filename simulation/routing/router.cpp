#include "simulation/routing/router.h"

#include "framework/status/guard.h"

namespace nSimulation {

void tRouter::connect(const std::u16string& terminal, const tConnection& connection, tStatus2& status) {
    const std::lock_guard guard(terminals.subsystems.lock);
    check(terminal, connection, status);
    if (status.isFatal()) return;
    if (const auto shared = connections.find(std::u16string_view(terminal)); shared != connections.end()) {
        ++shared->second.users;
        return;
    }

    tNode& destination = terminals.getDestination(terminal);
    connections.try_emplace(terminal, connection);
    destination.holder = tNode::tHolder::route;
    if (connection.source.name.empty()) return;
    guarded(status, [&] {
        tTerminals* const board = findBoard(connection.source.device);
        destination.connect((board ? *board : terminals).getSource(connection.source.name),
                            connection.signalModifiers == tSignalModifiers::kInverted, terminals.subsystems.catchUp());
    });
    if (status.isFatal()) disconnect(terminal, connection);
}

void tRouter::check(const std::u16string& terminal, const tConnection& connection, tStatus2& status) {
    const std::lock_guard guard(terminals.subsystems.lock);
    if (status.isFatal()) return;
    const tConnection* const present = find(terminal);
    if (present ? *present != connection : terminals.getDestination(terminal).holder == tNode::tHolder::port)
        raise(status, kWrongState, aboutTakenTerminal(terminal));
}

void tRouter::disconnect(const std::u16string& terminal, const tConnection& connection) {
    const auto shared = connections.find(std::u16string_view(terminal));
    if (shared == connections.end() || !(shared->second.connection == connection)) return;
    if (--shared->second.users != 0) return;
    connections.erase(shared);

    const std::lock_guard guard(terminals.subsystems.lock);
    tNode& destination = terminals.getDestination(terminal);
    destination.holder = tNode::tHolder::none;
    destination.disconnect(terminals.subsystems.catchUpOrStopShort());
}

const tConnection* tRouter::find(const std::u16string& terminal) const {
    const auto shared = connections.find(std::u16string_view(terminal));
    return shared == connections.end() ? nullptr : &shared->second.connection;
}

}

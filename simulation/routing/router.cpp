#include "simulation/routing/router.h"

#include "framework/status/report.h"

namespace nSimulation {

void tRouter::connect(const std::u16string& terminal, const tConnection& connection, tStatus2& status) {
    if (status.isFatal()) return;
    tShared& shared = connections.try_emplace(terminal, connection).first->second;
    if (!(shared.connection == connection)) return raise(status, kWrongState, tReport().refused(terminal));
    ++shared.users;
}

void tRouter::disconnect(const std::u16string& terminal, const tConnection& connection) {
    const auto shared = connections.find(std::u16string_view(terminal));
    if (shared == connections.end() || !(shared->second.connection == connection)) return;
    if (--shared->second.users == 0) connections.erase(shared);
}

std::vector<std::u16string> tRouter::findDestinations(const nZVMRU220::tTerminal& source) const {
    std::vector<std::u16string> terminals;
    for (const auto& [terminal, shared] : connections)
        if (shared.connection == tConnection{source}) terminals.push_back(terminal);
    return terminals;
}

const tConnection* tRouter::find(const std::u16string& terminal) const {
    const auto shared = connections.find(std::u16string_view(terminal));
    return shared == connections.end() ? nullptr : &shared->second.connection;
}

}

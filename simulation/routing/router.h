#pragma once
// The routes that end on a simulated board: which signal each of its terminals gets, and how many tasks want it so.

#include "framework/routing/signal_modifiers.h"
#include "framework/routing/terminal_utilities.h"
#include "simulation/routing/terminals.h"

#include <functional>

namespace nSimulation {

struct tConnection {
    nZVMRU220::tTerminal source; // without a name for a terminal that is only switched to an output
    u32 signalModifiers = tSignalModifiers::kNone;

    friend bool operator==(const tConnection&, const tConnection&) = default;
};

// The router is used with the board's lock held.
class tRouter {
  public:
    explicit tRouter(tTerminals& signals) : terminals(signals) {}

    // Tasks may share a connection. A terminal that gets another signal, or that an output task holds, gives
    // kWrongState.
    void connect(const std::u16string& terminal, const tConnection& connection, tStatus2& status);
    // Refuses what `connect` would refuse, and changes nothing.
    void check(const std::u16string& terminal, const tConnection& connection, tStatus2& status);
    // The connection has one task less. Nothing happens to what is not connected.
    void disconnect(const std::u16string& terminal, const tConnection& connection);

    // Null when the terminal gets no signal.
    const tConnection* find(const std::u16string& terminal) const;
    std::size_t getConnectionCount() const { return connections.size(); }

    // Gives the terminals of the board with that GUID; null for none, which stands for this board.
    std::function<tTerminals*(const nZVORB100::tGUID&)> findBoard = [](const nZVORB100::tGUID&) { return nullptr; };

  private:
    struct tShared {
        tConnection connection;
        u32 users = 1;
    };

    tTerminals& terminals;
    std::map<tCaseInsensitiveBasicString, tShared, std::less<>> connections;
};

}

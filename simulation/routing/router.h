#pragma once
// The routes inside a simulated board: which signal each of its terminals gets.

#include "framework/routing/signal_modifiers.h"
#include "framework/routing/terminal_utilities.h"
#include "framework/values/case_insensitive_string.h"

#include <map>

namespace nSimulation {

struct tConnection {
    nZVMRU220::tTerminal source; // without a name for a terminal that is only switched to an output
    u32 signalModifiers = tSignalModifiers::kNone;

    friend bool operator==(const tConnection&, const tConnection&) = default;
};

class tRouter {
  public:
    // Tasks may share a connection. A terminal that gets another signal already gives -50006.
    void connect(const std::u16string& terminal, const tConnection& connection, tStatus2& status);
    // One task less; does nothing for what is not connected.
    void disconnect(const std::u16string& terminal, const tConnection& connection);

    // Null when the terminal gets no signal.
    const tConnection* find(const std::u16string& terminal) const;
    // The terminals that get the signal as it is.
    std::vector<std::u16string> findDestinations(const nZVMRU220::tTerminal& source) const;
    std::size_t getConnectionCount() const { return connections.size(); }

  private:
    struct tShared {
        tConnection connection;
        u32 users = 0;
    };
    std::map<tCaseInsensitiveBasicString, tShared, std::less<>> connections;
};

}

#pragma once
// Routes that belong to no task: they last until they are disconnected. They join chips inside one board, which
// simulated boards do not have, so nothing but this list knows of them.

#include "framework/routing/terminal_utilities.h"

#include <mutex>
#include <vector>

namespace nZVMRU220 {

class tMRUFacade {
  public:
    static tMRUFacade& getSingleton();

    // A destination has one source; connecting it anew replaces the route.
    void connect(const tTerminal& source, const tTerminal& destination, tStatus2& status);
    // Does nothing when there is no such route.
    void disconnect(const tTerminal& source, const tTerminal& destination, tStatus2& status);
    bool isConnected(const tTerminal& source, const tTerminal& destination) const;

  private:
    struct tRoute {
        tTerminal source, destination;

        friend bool operator==(const tRoute&, const tRoute&) = default;
    };

    mutable std::mutex lock;
    std::vector<tRoute> routes;
};

}

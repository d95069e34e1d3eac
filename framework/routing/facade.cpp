#include "framework/routing/facade.h"

#include <algorithm>

namespace nZVMRU220 {

tMRUFacade& tMRUFacade::getSingleton() {
    static tMRUFacade& facade = *new tMRUFacade; // never destroyed: a task may be a global object
    return facade;
}

void tMRUFacade::connect(const tTerminal& source, const tTerminal& destination, tStatus2& status) {
    if (status.isFatal()) return;
    const std::lock_guard guard(lock);
    std::erase_if(routes, [&](const tRoute& route) { return route.destination == destination; });
    routes.push_back({source, destination});
}

void tMRUFacade::disconnect(const tTerminal& source, const tTerminal& destination, tStatus2& status) {
    if (status.isFatal()) return;
    const std::lock_guard guard(lock);
    std::erase(routes, tRoute{source, destination});
}

bool tMRUFacade::isConnected(const tTerminal& source, const tTerminal& destination) const {
    const std::lock_guard guard(lock);
    return std::ranges::count(routes, tRoute{source, destination}) != 0;
}

}

#include "framework/routing/facade.h"

#include "framework/values/case_folding.h"

#include <algorithm>

namespace nZVMRU220 {
namespace {

bool isSame(const tTerminal& first, const tTerminal& second) {
    return first.device == second.device && compareCaseInsensitive(first.name, second.name) == 0;
}

}

tMRUFacade& tMRUFacade::getSingleton() {
    static tMRUFacade facade;
    return facade;
}

void tMRUFacade::connect(const tTerminal& source, const tTerminal& destination, u32 signalModifiers, tStatus2& status) {
    if (status.isFatal()) return;
    const std::lock_guard guard(lock);
    std::erase_if(routes, [&](const tRoute& route) { return isSame(route.destination, destination); });
    routes.push_back({source, destination, signalModifiers});
}

void tMRUFacade::disconnect(const tTerminal& source, const tTerminal& destination, tStatus2& status) {
    if (status.isFatal()) return;
    const std::lock_guard guard(lock);
    std::erase_if(routes, [&](const tRoute& route) {
        return isSame(route.source, source) && isSame(route.destination, destination);
    });
}

bool tMRUFacade::isConnected(const tTerminal& source, const tTerminal& destination) const {
    const std::lock_guard guard(lock);
    return std::ranges::any_of(routes, [&](const tRoute& route) {
        return isSame(route.source, source) && isSame(route.destination, destination);
    });
}

}

#pragma once
// What the supervisors of one runtime share. Some settings name no device, so it is found by the runtime alone.

#include "framework/types.h"

#include <memory>
#include <mutex>
#include <vector>

namespace nSimulation {

// The state is created from the arguments on first request, and goes with its last user.
template <class State, class... Arguments>
std::shared_ptr<State> getRuntimeState(u32 runtimeID, Arguments&... arguments) {
    static std::mutex lock;
    static std::vector<std::pair<u32, std::weak_ptr<State>>> states;
    const std::lock_guard guard(lock);
    std::erase_if(states, [](const auto& known) { return known.second.expired(); });
    for (const auto& [id, known] : states)
        if (auto state = id == runtimeID ? known.lock() : nullptr) return state;
    const std::shared_ptr<State> state(new State(arguments...)); // whose memory does not wait for the list
    states.emplace_back(runtimeID, state);
    return state;
}

}

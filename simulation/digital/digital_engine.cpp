#include "simulation/digital/digital_engine.h"

#include "framework/status/guard.h"

namespace nSimulation {

tDigitalEngine::tDigitalEngine(const nBoards::tDigital& digital, tTerminals& signals)
    : terminals(signals), lines(digital, signals) {
    terminals.subsystems.add(*this);
}

void tDigitalEngine::stop(tUnit unit, const iEdgeFollower& follower) {
    if (followers[unit] != &follower) return;
    tStatus2 dropped; // it stops, even when the last edges find no memory
    guarded(dropped, [&] { terminals.subsystems.catchUp(); });
    followers[unit] = nullptr;
}

bool tDigitalEngine::isRunning() const {
    return std::ranges::any_of(followers, [](const iEdgeFollower* follower) { return follower != nullptr; });
}

void tDigitalEngine::advance(tBoardTime until) {
    for (;;) {
        iEdgeFollower* first = nullptr;
        tBoardTime earliest = until; // signals may still change at that very moment
        for (iEdgeFollower* follower : followers)
            if (const tBoardTime edge = follower ? follower->findEdge() : kNever; edge < earliest) {
                first = follower;
                earliest = edge;
            }
        if (!first) return;
        first->take(earliest);
    }
}

}

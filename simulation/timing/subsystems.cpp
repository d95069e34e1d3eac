#include "simulation/timing/subsystems.h"

#include "framework/status/always.h"

#include <algorithm>

namespace nSimulation {

void tSubsystems::add(iSubsystem& subsystem) {
    const std::lock_guard guard(lock);
    entries.push_back({&subsystem});
}

void tSubsystems::catchUp() {
    const std::lock_guard guard(lock);
    if (isCatchingUp) return letOthersCatchUp();
    const auto countRunning = [&] {
        return std::ranges::count_if(entries, [](const tEntry& entry) { return entry.subsystem->isRunning(); });
    };
    if (countRunning() == 0) return;

    tStatus2 dropped;
    const tFinally done(dropped, [&](tStatus2&) { isCatchingUp = severalRun = false; });
    isCatchingUp = true;
    noteChange(); // whatever has happened since the last time
    const tBoardTime now = clock.getNow();
    do {
        severalRun = countRunning() > 1;
        reached = severalRun ? std::min(reached + kLongestLead, now) : now;
        constexpr int mostRounds = 16; // subsystems that drive each other in a circle never come to rest
        for (int round = 0; round < mostRounds && advanceOnce() && severalRun;) ++round;
    } while (reached < now);
}

void tSubsystems::tryCatchUp() {
    if (const std::unique_lock guard(lock, std::try_to_lock); guard) catchUp();
}

void tSubsystems::letOthersCatchUp() {
    if (!severalRun) return;
    if (const std::unique_lock guard(lock, std::try_to_lock); guard && isCatchingUp) advanceOnce();
}

// Gives whether there was anything new for one of them.
bool tSubsystems::advanceOnce() {
    bool hasAdvanced = false;
    for (tEntry& entry : entries) {
        if (entry.isAtWork || (entry.reached == reached && entry.seenChanges == changes)) continue;
        entry.reached = reached;
        entry.seenChanges = changes;
        if (!entry.subsystem->isRunning()) continue;
        tStatus2 dropped;
        const tFinally done(dropped, [&](tStatus2&) { entry.isAtWork = false; });
        entry.isAtWork = hasAdvanced = true;
        entry.subsystem->advance(reached);
    }
    return hasAdvanced;
}

}

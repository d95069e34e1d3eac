/*
 * Each call takes the lock of the computer's scheduler, which is recursive, so a caller may
 * already hold it. The work goes to that scheduler together with this board's clock, and times
 * come back converted to board time.
 */
#include "simulation/timing/subsystems.h"

#include "framework/status/guard.h"

namespace nSimulation {

void tSubsystems::add(iSubsystem& subsystem, tKind kind) {
    const std::lock_guard guard(lock);
    scheduler.add(subsystem, kind, clock);
}

void tSubsystems::remove(const iSubsystem& subsystem) {
    const std::lock_guard guard(lock);
    scheduler.remove(subsystem);
}

tBoardTime tSubsystems::catchUp() {
    const std::lock_guard guard(lock);
    scheduler.catchUp();
    return getReached();
}

tBoardTime tSubsystems::catchUpOrStopShort() {
    const std::lock_guard guard(lock);
    tStatus2 dropped;
    // A failure ends up in dropped instead of reaching the caller, who gets the moment that was
    // reached until then.
    guarded(dropped, [&] { scheduler.catchUp(); });
    return getReached();
}

}

#pragma once
// The subsystems of one simulated board: its view of the computer's scheduler, in its own time.

#include "simulation/timing/scheduler.h"

namespace nSimulation {

class tSubsystems {
  public:
    using tKind = iSubsystem::tKind;

    tSubsystems(tScheduler& computer, const tBoardClock& boardClock)
        : lock(computer.lock), clock(boardClock), scheduler(computer) {}

    // Any thread may call these four. A subsystem that goes before its board has to remove itself.
    void add(iSubsystem& subsystem, tKind kind = tKind::digitizer);
    void remove(const iSubsystem& subsystem);
    // Lets all boards do what is due, and gives the present moment. A caller that holds the lock makes its change at
    // that moment, and at no later one.
    tBoardTime catchUp();
    // The same for what stops or gives back: it gets as far as it can without memory.
    tBoardTime catchUpOrStopShort();

    // These are for the events of a catch-up; see tScheduler.
    void advance(tBoardTime until) { scheduler.advance(clock.toComputer(until)); }
    iSubsystem* findRunning(tKind kind) const { return scheduler.findRunning(kind, clock); }
    tBoardTime getReached() const { return clock.fromComputer(scheduler.getReached()); }
    tBoardTime getTarget() const { return clock.fromComputer(scheduler.getTarget()); }
    tBoardTime getHorizon() const { return clock.fromComputer(scheduler.getHorizon()); }

    std::recursive_mutex& lock; // of the scheduler
    const tBoardClock& clock;

  private:
    tScheduler& scheduler;
};

}

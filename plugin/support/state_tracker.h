#pragma once
// How far a supervisor has come, according to the phases and requests that it receives, and the way back from there.

#include "framework/runtime/primitive_supervisor.h"

#include <atomic>

namespace nZVMRTB100 {

// The states in the order in which a supervisor reaches them. In the last three it is at work.
enum class tSupervisorState : u32 {
    created = 0,
    initialized = 10,
    attached = 20,
    reserved = 30,
    committed = 40,
    started = 50,
    prepared = 60,
    running = 70,
};

class tSupStateTracker {
  public:
    // The requests that a supervisor acts on. Only those are taken back, and only their steps count as reached.
    void handle(u32 request, bool on = true);
    bool handlesRequest(u32 request) const { return (handled & bitOf(request)) != 0; }

    // These are called after each phase and request, with its outcome. A step forward counts only if it succeeded; a
    // step back always counts.
    void onRequest(u32 request, const tStatus2& outcome);

    tSupervisorState getState() const { return state; }

  private:
    static u32 bitOf(u32 request);
    tSupervisorState stateBelow(tSupervisorState working) const;

    // an abort may come from another thread
    std::atomic<tSupervisorState> state = tSupervisorState::created;
    std::atomic<u32> handled = 0;
};

// Sends the supervisor the requests that take back what is still in effect. Each one is sent whatever the others did.
void unwindSupervisorState(const tSupStateTracker& tracker, iPrimitiveSupervisor& supervisor, tStatus2& status);

}

using nZVMRTB100::tSupervisorState;
using nZVMRTB100::tSupStateTracker;

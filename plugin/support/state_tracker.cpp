#include "plugin/support/state_tracker.h"

#include "framework/status/always.h"

#include <algorithm>

namespace nZVMRTB100 {
namespace {

using nZVMRL100::tPhase;
using enum tSupervisorState;

// The requests that put a supervisor to work, and the ones that end it again.
constexpr u32 kStart = 1, kRun = 2, kPause = 3, kStop = 4, kPrepare = 4100, kFinish = 4101;
constexpr u32 kTracked[] = {kStart, kPrepare, kRun, kPause, kFinish, kStop};

}

u32 tSupStateTracker::bitOf(u32 request) {
    const auto* found = std::find(std::begin(kTracked), std::end(kTracked), request);
    return found == std::end(kTracked) ? 0 : 1u << (found - kTracked);
}

void tSupStateTracker::handle(u32 request, bool on) {
    if (on)
        handled |= bitOf(request);
    else
        handled &= ~bitOf(request);
}

// Where a supervisor stands once the step to `working` is taken back.
tSupervisorState tSupStateTracker::stateBelow(tSupervisorState working) const {
    if (working > prepared && (handlesRequest(kPrepare) || handlesRequest(kFinish))) return prepared;
    return handlesRequest(kStart) || handlesRequest(kStop) ? started : committed;
}

void tSupStateTracker::onRequest(u32 request, const tStatus2& outcome) {
    const auto reached = [&](tSupervisorState next) {
        if (outcome.isNotFatal()) state = next;
    };
    switch (request) {
    case tPhase::kInitialize: return reached(initialized);
    case tPhase::kAttach: return reached(attached);
    case tPhase::kReserve: return reached(reserved);
    case tPhase::kCommit: return reached(committed);
    case kStart: return reached(started);
    case kPrepare: return reached(prepared);
    case kRun: return reached(running);
    case kPause: state = stateBelow(running); return;
    case kFinish: state = stateBelow(prepared); return;
    case kStop: state = committed; return;
    case tPhase::kUncommit: state = reserved; return;
    case tPhase::kUnreserve: state = attached; return;
    case tPhase::kDetach: state = initialized; return;
    case tPhase::kUnwind: state = std::min(getState(), committed); return;
    }
}

void unwindSupervisorState(const tSupStateTracker& tracker, iPrimitiveSupervisor& supervisor, tStatus2& status) {
    if (status.isFatal()) return;
    struct tStep {
        tSupervisorState fromState;
        u32 request;
    };
    const tSupervisorState state = tracker.getState();
    for (const auto [fromState, request] : {tStep{running, kPause}, tStep{prepared, kFinish}, tStep{started, kStop}})
        if (state >= fromState && tracker.handlesRequest(request))
            always(status, [&, code = request](tStatus2& own) { supervisor.control(code, nullptr, nullptr, own); });
}

}

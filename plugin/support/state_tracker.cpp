#include "plugin/support/state_tracker.h"

#include "framework/status/always.h"

#include <algorithm>

namespace nZVMRTB100 {
namespace {

using nZVMRL100::tPhase;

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
u32 tSupStateTracker::stateBelow(u32 working) const {
    if (working > 60 && (handlesRequest(kPrepare) || handlesRequest(kFinish))) return 60;
    return handlesRequest(kStart) || handlesRequest(kStop) ? 50 : 40;
}

void tSupStateTracker::onRequest(u32 request, const tStatus2& outcome) {
    const auto reached = [&](u32 next) {
        if (outcome.isNotFatal()) state = next;
    };
    switch (request) {
    case tPhase::kInitialize: return reached(10);
    case tPhase::kAttach: return reached(20);
    case tPhase::kReserve: return reached(30);
    case tPhase::kCommit: return reached(40);
    case kStart: return reached(50);
    case kPrepare: return reached(60);
    case kRun: return reached(70);
    case kPause: state = stateBelow(70); return;
    case kFinish: state = stateBelow(60); return;
    case kStop: state = 40; return;
    case tPhase::kUncommit: state = 30; return;
    case tPhase::kUnreserve: state = 20; return;
    case tPhase::kDetach: state = 10; return;
    case tPhase::kUnwind: state = std::min<u32>(state, 40); return;
    }
}

void unwindSupervisorState(const tSupStateTracker& tracker, iPrimitiveSupervisor& supervisor, tStatus2& status) {
    if (status.isFatal()) return;
    struct tStep {
        u32 fromState, request;
    };
    const u32 state = tracker.getState();
    for (const auto [fromState, request] : {tStep{70, kPause}, tStep{60, kFinish}, tStep{50, kStop}})
        if (state >= fromState && tracker.handlesRequest(request))
            always(status, [&, code = request](tStatus2& own) { supervisor.control(code, nullptr, nullptr, own); });
}

}

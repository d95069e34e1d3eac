#include "simulation/lab_board/instrument_supervisor.h"

#include "framework/runtime/control_operation.h"
#include "framework/runtime/primitive_supervisor.h"
#include "simulation/supervisors/runtime_state.h"

namespace nSimulation {

using nZVMRL100::tPhase;

tInstrumentSupervisor::tInstrumentSupervisor(tComputer& owner, u32 runtimeID)
    : computer(owner), siblings(getRuntimeState<tSiblings>(runtimeID)) {}

tInstrumentSupervisor::~tInstrumentSupervisor() {
    std::erase_if(*siblings, [this](const auto& sibling) { return sibling.second == this; });
    if (!committed) return;
    const std::lock_guard guard(board->lock);
    board->giveBack(this, static_cast<u32>(part));
}

void tInstrumentSupervisor::bind(const tGeneralIdentifier& identifier, u32 primitiveID, tInstrumentPart firstPart,
                                 u32 partCount, tStatus2& status) {
    tBoard* const found = computer.findBoard(identifier.device, status);
    const u32 number = static_cast<u32>(identifier.number);
    if (found && (!found->instruments || number >= partCount)) raise(status, kNoDevice);
    if (status.isFatal()) return;
    board = found;
    part = tInstrumentPart(static_cast<u32>(firstPart) + number);
    (*siblings)[primitiveID] = this;
    enter(tPhase::kInitialize, status);
}

bool tInstrumentSupervisor::isSiblingCommitted(u32 primitiveID, tInstrumentPart wanted) const {
    const auto found = siblings->find(primitiveID);
    const tInstrumentSupervisor* sibling = found == siblings->end() ? nullptr : found->second;
    return sibling && sibling->board == board && sibling->part == wanted && sibling->committed;
}

void tInstrumentSupervisor::enter(u32 phase, tStatus2& status) {
    if (phase == tPhase::kAttach || phase == tPhase::kDetach) return; // these do not reach the board
    const std::lock_guard guard(board->lock);
    board->log.run({tRequest::tReceiver::instrumentPhase, phase}, status, [&](tStatus2&) {
        if (phase == tPhase::kReserve) board->take(this, phase);
        if (phase == tPhase::kUnreserve) board->giveBack(this, tPhase::kReserve);
    });
}

void tInstrumentSupervisor::control(u32 request, tBlock* in, tBlock* out, tStatus2& status) {
    const std::lock_guard guard(board->lock);
    board->log.run({tRequest::tReceiver::instrument, request}, status,
                   [&](tStatus2& own) { serve(request, in, out, own); });
}

void tInstrumentSupervisor::serve(u32 request, tBlock* in, tBlock* out, tStatus2& status) {
    const u32 hold = static_cast<u32>(part);
    switch (request) {
    case tControlOperation::kCommit:
        if (!committed && board->isTaken(hold)) return raise(status, kWrongState);
        commit(status);
        if (status.isFatal()) return;
        board->take(this, hold);
        committed = true;
        return;
    case tControlOperation::kPrepareStart:
    case tControlOperation::kFinishStop: return;
    case tControlOperation::kStart: return committed ? start(status) : raise(status, kWrongState);
    case tControlOperation::kStop:
    case tControlOperation::kUncommit:
        if (committed) stop();
        if (request == tControlOperation::kStop) return;
        committed = false;
        return board->giveBack(this, hold);
    default:
        tBlock nothing(0); // a missing block has no field
        answer(request, in ? *in : nothing, out ? *out : nothing, status);
    }
}

}

#include "simulation/analog_output/output_supervisor.h"

namespace nSimulation {

using nZVMRL100::tPhase;

void tOutputSupervisor::control(u32 request, tBlock* in, tBlock* out, tStatus2& status) {
    if (!task->board) return raise(status, kUndefined);
    const std::lock_guard guard(task->board->lock);
    task->board->log.run({tRequest::tReceiver::analogOutput, request}, status,
                         [&](tStatus2& own) { serve(request, in, out, own); });
}

void tOutputSupervisor::enter(u32 phase, tStatus2& status) {
    tBoard* const board = task->board;
    if (!board && phase == tPhase::kReserve) raise(status, kUndefined);
    if (!board) return;
    const std::lock_guard guard(board->lock);
    board->log.run({tRequest::tReceiver::analogOutputPhase, phase}, status, [&](tStatus2&) {
        if (phase == tPhase::kReserve) board->take(this, phase);
        if (phase == tPhase::kUnreserve) board->giveBack(this, tPhase::kReserve);
    });
}

void tOutputSupervisor::accept(u32 request, tStatus2& status) {
    const bool isOfList = (request >= tControlOperation::kCommit && request <= tControlOperation::kUncommit) ||
                          request == tControlOperation::kPrepareStart || request == tControlOperation::kFinishStop;
    if (!isOfList) raise(status, kOutOfRange);
}

void tOutputSupervisor::findBoard(const tGUID& device, tStatus2& status) {
    tBoard* const found = computer.findBoard(device, status);
    if (found && (!found->analogOutput || (task->board && task->board != found))) raise(status, kNoDevice);
    if (status.isNotFatal()) task->board = found;
}

void tOutputSupervisor::noteSettings(tStatus2& status) {
    if (task->board) enter(tPhase::kInitialize, status);
}

void tOutputSupervisor::giveBack() {
    if (!task->board) return;
    const std::lock_guard guard(task->board->lock);
    tStatus2 dropped;
    serve(tControlOperation::kUncommit, nullptr, nullptr, dropped);
}

}

#include "simulation/digital/digital_supervisor.h"

#include "framework/runtime/primitive_supervisor.h"
#include "simulation/supervisors/holds.h"

namespace nSimulation {

using nZVMRL100::tPhase;

template <class Action> void tDigitalSupervisor::run(tRequest request, tStatus2& status, Action action) {
    tBoard* const board = task->board;
    if (!board) return raise(status, kUndefined);
    const std::lock_guard boardGuard(board->lock);
    const std::lock_guard guard(board->terminals.subsystems.lock);
    board->log.run(request, status, action);
}

void tDigitalSupervisor::join(const tGUID& device, tStatus2& status) {
    tBoard* const board = task->computer.findBoard(device, status);
    if (board && (!board->digital || (task->board && task->board != board))) raise(status, kNoDevice);
    if (status.isFatal()) return;
    task->board = board;
    run({tRequest::tReceiver::digitalPhase, tPhase::kInitialize}, status, [](tStatus2&) {});
}

void tDigitalSupervisor::control(u32 request, tFixedSizeControlParameterBlock*, tFixedSizeControlParameterBlock* out,
                                 tStatus2& status) {
    run({tRequest::tReceiver::digital, request}, status, [&](tStatus2& own) { _serve(request, out, own); });
}

void tDigitalSupervisor::enter(u32 phase, tStatus2& status) {
    run({tRequest::tReceiver::digitalPhase, phase}, status, [&](tStatus2& own) {
        if (phase == tPhase::kReserve) {
            task->board->take(this, phase);
            guarded(own, [&] { _reserve(own); });
        }
        if (phase == tPhase::kUnreserve || own.isFatal()) unreserve();
    });
}

void tDigitalSupervisor::unreserve() {
    _unreserve();
    if (unit) task->board->giveBack(this, *unit);
    task->board->giveBack(this, tPhase::kReserve);
}

void tDigitalSupervisor::_takeUnit(tDigitalEngine::tUnit wanted, tStatus2& status) {
    unit = tFirstHold::digitalUnit + u32(wanted);
    if (task->board->isTaken(*unit)) return raise(status, kWrongState);
    task->board->take(this, *unit);
}

}

#include "simulation/digital/frequency_output_supervisor.h"

#include "framework/runtime/control_operation.h"
#include "framework/runtime/primitive_supervisor.h"
#include "simulation/supervisors/holds.h"
#include "simulation/supervisors/sent_settings.h"

namespace nSimulation {
namespace {

using tFields = nZVQLR100::tTarskFREQOUTPrimitiveFields;

constexpr u32 kGenerator = tFirstHold::frequencyOutput;

}

tFrequencyOutputSupervisor::~tFrequencyOutputSupervisor() {
    tStatus2 dropped;
    if (period != 0) control(tControlOperation::kUncommit, nullptr, nullptr, dropped);
}

void tFrequencyOutputSupervisor::setSettings(std::span<const u8> externalForm, tStatus2& status) {
    const auto sent = readSettings<tFields>(externalForm, status);
    if (sent.timebaseSelect > tFields::kTimebaseBy200 || sent.divisor >= tFields::kLargestDivisor)
        raise(status, kOutOfRange);
    if (status.isNotFatal()) settings = sent;
}

void tFrequencyOutputSupervisor::control(u32 request, tFixedSizeControlParameterBlock*,
                                         tFixedSizeControlParameterBlock*, tStatus2& status) {
    const bool isReserve = request == nZVMRL100::tPhase::kReserve;
    if (!isReserve && (request < tControlOperation::kCommit || request > tControlOperation::kUncommit)) return;
    tBoard* const board = computer.findBoard(settings.identifier.device, status);
    if (!board) return;
    const std::lock_guard guard(board->lock);
    if (isReserve) return checkFree(*board, status); // before the task's routes are made
    board->log.run({tRequest::tReceiver::frequencyOutput, request}, status, [&](tStatus2& own) {
        switch (request) {
        case tControlOperation::kCommit: return commit(*board, own);
        case tControlOperation::kStart: return start(*board, own);
        case tControlOperation::kStop: return stop(*board);
        default: return uncommit(*board);
        }
    });
}

void tFrequencyOutputSupervisor::checkFree(const tBoard& board, tStatus2& status) const {
    if (period == 0 && board.isTaken(kGenerator)) raise(status, kWrongState);
}

void tFrequencyOutputSupervisor::commit(tBoard& board, tStatus2& status) {
    checkFree(board, status);
    if (status.isFatal()) return;
    board.take(this, kGenerator);
    period = kUsualTick * (settings.timebaseSelect == tFields::kTimebaseBy2 ? 2 : 200) *
             (settings.divisor == 0 ? tFields::kLargestDivisor : settings.divisor);
}

void tFrequencyOutputSupervisor::start(tBoard& board, tStatus2& status) {
    if (period == 0) return raise(status, kWrongState);
    const std::lock_guard guard(board.terminals.subsystems.lock);
    const tBoardTime now = board.terminals.subsystems.catchUp();
    board.terminals.getSource(kFrequencyOutput).apply(tDigitalSignal::clock(period, now + period / 2), now);
}

void tFrequencyOutputSupervisor::stop(tBoard& board) {
    if (period == 0) return; // another task may have the generator
    const std::lock_guard guard(board.terminals.subsystems.lock);
    board.terminals.getSource(kFrequencyOutput).apply(false, board.terminals.subsystems.catchUpOrStopShort());
}

void tFrequencyOutputSupervisor::uncommit(tBoard& board) {
    board.giveBack(this, kGenerator);
    stop(board);
    period = 0;
}

}

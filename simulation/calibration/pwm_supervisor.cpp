/*
 * Turns the two times of a control write into a duty for the board's analog model. The settings
 * find the board, and each request then runs under the board's lock and through its log. A
 * reservation is a hold on the board, and writes are taken between commit and uncommit.
 */
#include "simulation/calibration/pwm_supervisor.h"

#include "framework/runtime/primitive_supervisor.h"
#include "simulation/supervisors/holds.h"
#include "simulation/supervisors/sent_settings.h"

namespace nSimulation {

using nZVMRL100::tPhase;
using nZVQLR100::tCalPWMFields;

void tPWMSupervisor::setSettings(std::span<const u8> externalForm, tStatus2& status) {
    const auto settings = readSettings<tCalPWMFields>(externalForm, status);
    board = computer.findBoard(settings.identifier.device, status);
    // getAnalog() goes through analogInput, so a board without one is refused before a duty can be
    // set.
    if (board && !board->analogInput) raise(status, kNoDevice);
    control(tPhase::kInitialize, nullptr, nullptr, status);
}

void tPWMSupervisor::control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock*,
                             tStatus2& status) {
    // Has to come before the lock, since board is still null when findBoard has failed.
    if (status.isFatal()) return;
    const std::lock_guard guard(board->lock);
    board->log.run({tRequest::tReceiver::pwm, request}, status, [&](tStatus2& own) { serve(request, in, own); });
}

void tPWMSupervisor::serve(u32 request, tFixedSizeControlParameterBlock* in, tStatus2& status) {
    switch (request) {
    case tPhase::kInitialize:
    case tPhase::kAttach:
    case tPhase::kDetach: return;
    case tPhase::kReserve:
        // isTaken looks at the holds of all owners, so a second reservation by the same supervisor
        // fails as well.
        return board->isTaken(tFirstHold::calibrationPWM) ? raise(status, kWrongState)
                                                          : board->take(this, tFirstHold::calibrationPWM);
    case tPhase::kUnreserve: return board->giveBack(this, tFirstHold::calibrationPWM);
    case tPhase::kCommit:
    // Both directions take the duty away, so after a commit there is none until the first write.
    case tPhase::kUncommit: isCommitted = request == tPhase::kCommit; return board->getAnalog().setPWMDuty({});
    case tCalPWMFields::kWriteControl: break;
    default: return raise(status, kOutOfRange);
    }
    if (!isCommitted) return raise(status, kWrongState);
    if (!in) return raise(status, kNullPointer);
    const double on = in->readU16(status), off = in->readU16(status);
    // 30 on and 10 off give a duty of 0.75. Two zeros give no duty, which avoids dividing by zero.
    if (status.isNotFatal())
        board->getAnalog().setPWMDuty(on + off > 0 ? std::optional(on / (on + off)) : std::nullopt);
}

}

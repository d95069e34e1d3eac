#include "simulation/eeprom/eeprom_supervisor.h"

#include "framework/devices/eeprom_requests.h"
#include "framework/runtime/primitive_supervisor.h"
#include "simulation/supervisors/sent_settings.h"

namespace nSimulation {

using nZVMRL100::tPhase;

void tEEPROMSupervisor::setSettings(std::span<const u8> externalForm, tStatus2& status) {
    const auto settings = readSettings<nZVQLR100::tEEPROMFields>(externalForm, status);
    board = computer.findBoard(settings.identifier.device, status);
    if (!board) return;
    const std::lock_guard guard(board->lock);
    board->log.run({tRequest::tReceiver::eeprom, tPhase::kInitialize}, status, [](tStatus2&) {});
}

void tEEPROMSupervisor::control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                                tStatus2& status) {
    const std::lock_guard guard(board->lock);
    board->log.run({tRequest::tReceiver::eeprom, request}, status,
                   [&](tStatus2& own) { serve(request, in, out, own); });
}

void tEEPROMSupervisor::serve(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                              tStatus2& status) {
    using namespace nEEPROMRequest;
    switch (request) {
    case tPhase::kAttach:
    case tPhase::kCommit:
    case tPhase::kUncommit:
    case tPhase::kDetach: return;
    case tPhase::kReserve: return board->take(this, request);
    case tPhase::kUnreserve: return board->giveBack(this, tPhase::kReserve);
    case kOpenSession: session.emplace(board->eeprom); return board->take(this, request);
    case kCloseSession: session.reset(); return board->giveBack(this, kOpenSession);
    default: break;
    }
    if (!session) return raise(status, kWrongState);
    if (request == kBeginRead || request == kBeginWrite) board->take(this, kBeginRead);
    if (request == kEndAccess) board->giveBack(this, kBeginRead);
    session->control(request, in, out, status);
}

}

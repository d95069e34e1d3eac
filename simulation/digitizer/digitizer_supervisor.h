#pragma once
// What the supervisors of a simulated digitizer share: they find their board, keep their settings and follow the
// phases.

#include "framework/runtime/identifiers.h"
#include "framework/runtime/primitive_supervisor.h"
#include "simulation/computer.h"
#include "simulation/supervisors/sent_settings.h"

namespace nSimulation {

template <class Fields> class tDigitizerSupervisor : public nZVMRL100::iKernelSupervisor {
    using tPhase = nZVMRL100::tPhase;

  public:
    tDigitizerSupervisor(tComputer& owner, tRequest::tReceiver loggedAs) : computer(owner), phases(loggedAs) {}

    void setSettings(std::span<const u8> externalForm, tStatus2& status) final {
        auto sent = readSettings<Fields>(externalForm, status);
        const auto* const identifier = castTo<tGeneralIdentifier>(sent.identifier.get());
        if (!identifier) return raise(status, kNullPointer);
        tBoard* const found = computer.findBoard(identifier->device, status);
        if (found && (!found->digitizer || (board && board != found))) raise(status, kNoDevice);
        if (status.isFatal()) return;
        if (!board) board = found;
        const std::lock_guard guard(board->lock);
        board->log.run({phases, tPhase::kInitialize}, status, [&](tStatus2&) { settings = std::move(sent); });
    }

    // There is no request that releases the board, so the phases release it.
    void enter(u32 phase, tStatus2& status) final {
        const std::lock_guard guard(board->lock);
        board->log.run({phases, phase}, status, [&](tStatus2&) {
            if (phase == tPhase::kReserve) board->take(this, phase);
            if (phase == tPhase::kUnreserve) board->giveBack(this, tPhase::kReserve);
            if (phase == tPhase::kUncommit || phase == tPhase::kUnreserve || phase == tPhase::kDetach) release();
        });
    }

  protected:
    // Gives back what a commit has taken. The caller holds the board's lock.
    virtual void release() = 0;

    tBoard* board = nullptr;
    Fields settings; // they reach the board with the next commit

  private:
    tComputer& computer;
    const tRequest::tReceiver phases;
};

}

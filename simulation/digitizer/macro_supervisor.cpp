#include "simulation/digitizer/macro_supervisor.h"

#include "framework/runtime/identifiers.h"
#include "framework/runtime/primitive_supervisor.h"
#include "framework/status/always.h"
#include "simulation/digitizer/digitizer.h"
#include "simulation/sent_settings.h"

namespace nSimulation {
namespace {

using namespace nZVHSDR4QLR100;
using nZVMRL100::tPhase;

class tMacroSupervisor final : public nZVMRL100::iKernelSupervisor {
  public:
    explicit tMacroSupervisor(tComputer& owner) : computer(owner) {}
    ~tMacroSupervisor() {
        if (!board) return;
        const std::lock_guard guard(board->lock);
        release();
    }

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        auto sent = readSettings<tGroupedKFields>(externalForm, status);
        const auto* const identifier = castTo<tGeneralIdentifier>(sent.identifier.get());
        if (!identifier) return raise(status, kNullPointer);
        tBoard* const found = computer.findBoard(identifier->device, status);
        if (found && (!found->digitizer || (board && board != found))) raise(status, kNoDevice);
        if (status.isFatal()) return;
        if (!board) board = found;
        const std::lock_guard guard(board->lock);
        board->log.run({tRequest::tReceiver::digitizerPhase, tPhase::kInitialize}, status,
                       [&](tStatus2&) { settings = std::move(sent); });
    }

    // No request has to give the board back, so the phases do.
    void enter(u32 phase, tStatus2& status) override {
        const std::lock_guard guard(board->lock);
        board->log.run({tRequest::tReceiver::digitizerPhase, phase}, status, [&](tStatus2&) {
            if (phase == tPhase::kReserve) board->take(this, phase);
            if (phase == tPhase::kUnreserve) board->giveBack(this, tPhase::kReserve);
            if (phase == tPhase::kUncommit || phase == tPhase::kUnreserve || phase == tPhase::kDetach) release();
        });
    }

    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override {
        bool mayWait = false;
        {
            const std::lock_guard guard(board->lock);
            board->log.run({tRequest::tReceiver::digitizer, request}, status, [&](tStatus2& own) {
                switch (request) {
                case nDigitizerRequest::kCommit: return commit(own);
                case nDigitizerRequest::kInitiate: return board->digitizer->initiate(user, out, own);
                case nDigitizerRequest::kUncommit: return release();
                default: mayWait = true;
                }
            });
        }
        if (mayWait) always(status, [&](tStatus2& own) { board->digitizer->serve(user, request, in, out, own); });
    }

    void abort(tStatus2&) override { user.isAborted = true; }
    void unwind(tStatus2&) override { user.isAborted = false; }

  private:
    void commit(tStatus2& status) {
        board->digitizer->commit(user, settings, status);
        if (status.isNotFatal()) board->take(this, nDigitizerRequest::kCommit);
    }

    void release() {
        board->digitizer->release(user);
        board->giveBack(this, nDigitizerRequest::kCommit);
    }

    tComputer& computer;
    tBoard* board = nullptr;
    tGroupedKFields settings; // they reach the board with the next commit
    tDigitizer::tUser user;
};

}

tDigitizer& addDigitizer(tBoard& board) {
    if (!board.digitizer)
        board.digitizer =
            std::make_shared<tDigitizer>(board.terminals, board.analogInput ? &board.getAnalog() : nullptr);
    return *board.digitizer;
}

std::unique_ptr<nZVMRL100::iKernelSupervisor> createDigitizerSupervisor(std::string_view className,
                                                                        tComputer& computer) {
    if (className != "nZVQLR100::tHarlo2LanvexMacroSupervisor") return nullptr;
    return std::make_unique<tMacroSupervisor>(computer);
}

}

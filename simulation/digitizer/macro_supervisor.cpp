#include "simulation/digitizer/macro_supervisor.h"

#include "framework/status/always.h"
#include "simulation/digitizer/digitizer.h"
#include "simulation/digitizer/digitizer_supervisor.h"
#include "simulation/digitizer/osp_supervisor.h"

namespace nSimulation {
namespace {

using namespace nZVHSDR4QLR100;

class tMacroSupervisor final : public tDigitizerSupervisor<tGroupedKFields> {
  public:
    explicit tMacroSupervisor(tComputer& owner) : tDigitizerSupervisor(owner, tRequest::tReceiver::digitizerPhase) {}
    ~tMacroSupervisor() {
        if (!board) return;
        const std::lock_guard guard(board->lock);
        release();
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

    void release() override {
        board->digitizer->release(user);
        board->giveBack(this, nDigitizerRequest::kCommit);
    }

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
    if (className == "nZVHSDR100::tGavrikOspSupervisor") return createOspSupervisor(computer);
    if (className != "nZVQLR100::tHarlo2LanvexMacroSupervisor") return nullptr;
    return std::make_unique<tMacroSupervisor>(computer);
}

}

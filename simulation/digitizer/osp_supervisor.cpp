#include "simulation/digitizer/osp_supervisor.h"

#include "framework/runtime/control_operation.h"
#include "plugin/settings/fields/digitizer/attribute_requests.h"
#include "simulation/digitizer/digitizer.h"
#include "simulation/digitizer/digitizer_supervisor.h"

namespace nSimulation {
namespace {

using namespace nZVHSDR4QLR100;
using tBlock = tFixedSizeControlParameterBlock;

// Changes the words as a request kSetNcoPhase, kSetNcoFrequency or kSetChannelGain says.
void applyChange(u32 request, tBlock& in, tOspKFields& words, tStatus2& status) {
    const u32 index = in.readU32(status);
    if (index >= words.ddcs.size()) raise(status, kOutOfRange);
    if (status.isFatal()) return;
    tDdcSettings& ddc = words.ddcs[index];
    if (request == tAttributeRequest::kSetNcoFrequency) {
        ddc.frequencyHigh = in.readU32(status);
        ddc.frequencyLow = in.readU32(status);
    } else if (request == tAttributeRequest::kSetNcoPhase) {
        i32& phase = in.readU32(status) ? ddc.iPhase : ddc.qPhase;
        phase = static_cast<i32>(in.readU32(status));
    } else {
        words.channels[index].entry.gain = static_cast<i32>(in.readU32(status));
    }
}

class tOspSupervisor final : public tDigitizerSupervisor<tOspKFields> {
  public:
    explicit tOspSupervisor(tComputer& owner) : tDigitizerSupervisor(owner, tRequest::tReceiver::processingPhase) {}
    ~tOspSupervisor() {
        if (!board) return;
        const std::lock_guard guard(board->lock);
        release();
    }

    void control(u32 request, tBlock* in, tBlock*, tStatus2& status) override {
        const std::lock_guard guard(board->lock);
        board->log.run({tRequest::tReceiver::processing, request}, status,
                       [&](tStatus2& own) { serve(request, in, own); });
    }

  private:
    enum class tState { idle, committed, started };

    void serve(u32 request, tBlock* in, tStatus2& status) {
        switch (request) {
        case tControlOperation::kCommit: return commit(status);
        case tControlOperation::kStart:
            if (state == tState::idle) return raise(status, kWrongState);
            state = tState::started;
            return;
        case tControlOperation::kStop: state = std::min(state, tState::committed); return;
        case tControlOperation::kUncommit: return release();
        case nDigitizerRequest::kQuery: return; // no sample is ever lost
        case nDigitizerRequest::kSoftwareTrigger:
            if (!in) return raise(status, kNullPointer);
            if (in->readU32(status) >= nSoftwareTrigger::kKindCount) raise(status, kOutOfRange);
            return;
        case tAttributeRequest::kSetNcoPhase:
        case tAttributeRequest::kSetNcoFrequency:
        case tAttributeRequest::kSetChannelGain: return change(request, in, status);
        default: return raise(status, kOutOfRange);
        }
    }

    void commit(tStatus2& status) {
        board->digitizer->commitProcessing(this, settings, status);
        if (status.isFatal()) return;
        state = tState::committed;
        board->take(this, tControlOperation::kCommit);
    }

    void change(u32 request, tBlock* in, tStatus2& status) {
        if (state != tState::started) return raise(status, kWrongState);
        if (!in) return raise(status, kNullPointer);
        tOspKFields words = *board->digitizer->getProcessingSettings();
        applyChange(request, *in, words, status);
        if (status.isNotFatal()) board->digitizer->changeProcessing(std::move(words));
    }

    void release() override {
        board->digitizer->releaseProcessing(this);
        board->giveBack(this, tControlOperation::kCommit);
        state = tState::idle;
    }

    tState state = tState::idle;
};

}

std::unique_ptr<nZVMRL100::iKernelSupervisor> createOspSupervisor(tComputer& computer) {
    return std::make_unique<tOspSupervisor>(computer);
}

}

#include "simulation/analog_input/ai_supervisor.h"

#include "framework/runtime/control_operation.h"
#include "framework/runtime/primitive_supervisor.h"
#include "framework/status/catalogue/transfer.h"
#include "plugin/settings/fields/wait_requests.h"
#include "simulation/analog_input/ai_reader.h"
#include "simulation/supervisors/sent_settings.h"
#include "simulation/supervisors/supervisor_class.h"
#include "simulation/timing/sample_clock_wait.h"

namespace nSimulation {
namespace {

using namespace nZVQLR100;
using nZVMRL100::tPhase;

template <auto primitive> class tAISupervisor;
template <class Fields, Fields tAITask::*primitive> class tAISupervisor<primitive> final
    : public nZVMRL100::iKernelSupervisor {
  public:
    tAISupervisor(tComputer& owner, u32 runtimeID) : computer(owner), runtime(runtimeID) {}
    ~tAISupervisor() {
        if (!board) return;
        tStatus2 dropped;
        serve(tControlOperation::kUncommit, nullptr, nullptr, dropped);
    }

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        const auto sent = readSettings<Fields>(externalForm, status);
        tBoard* const found = computer.findBoard(sent.identifier.device, status);
        if (found && !found->analogInput) raise(status, kNoDevice);
        if (status.isFatal()) return;
        task = found->analogInput->getTask(runtime);
        board = found;
        settings = sent;
        const std::lock_guard guard(board->lock);
        board->log.run({tRequest::tReceiver::analogInputPhase, tPhase::kInitialize}, status,
                       [&](tStatus2&) { board->analogInput->set(*task, primitive, settings); });
        if constexpr (isTransfer) reader.emplace(*board, settings, isAborted);
    }

    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) override {
        {
            const std::lock_guard guard(board->lock);
            board->log.run({tRequest::tReceiver::analogInput, request}, status,
                           [&](tStatus2& own) { serve(request, in, out, own); });
        }
        if constexpr (isWait) {
            if (request == tControlOperation::kPrepareStart) sampleClock.restart();
            if (request == tControlOperation::kFinishStop) sampleClock.stop();
            waitForSampleClock(request, in, status); // others may use the board in the meantime
        }
    }

    void enter(u32 phase, tStatus2& status) override {
        const std::lock_guard guard(board->lock);
        board->log.run({tRequest::tReceiver::analogInputPhase, phase}, status, [&](tStatus2& own) {
            if (phase == tPhase::kReserve && isSubsystem) board->analogInput->checkFree(own);
            if (phase == tPhase::kReserve && own.isNotFatal()) board->take(this, phase);
            if (phase == tPhase::kUnreserve) board->giveBack(this, tPhase::kReserve);
        });
    }

    void abort(tStatus2&) override { isAborted = true; }
    void unwind(tStatus2&) override { isAborted = false; }

    nZVORB100::tObject* getStream() override { return reader ? &*reader : nullptr; }
    u64 getScansBeforeChange() override { return task->scansBeforeChange; }

  private:
    static constexpr bool isSubsystem = std::is_same_v<Fields, tAISubsystemFields>;
    static constexpr bool isFrontEnd = std::is_same_v<Fields, tAIScanningFrontEndFields>;
    static constexpr bool isWait = std::is_same_v<Fields, tAI_WFNSCFields>;
    static constexpr bool isTransfer = std::is_same_v<Fields, tAIImmediateTransferFields>;

    void serve(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
               tStatus2& status) {
        tAnalogInput& input = *board->analogInput;
        if constexpr (isSubsystem) switch (request) {
            case tControlOperation::kCommit: return input.take(*task, status);
            case tControlOperation::kPrepareStart: return input.arm(*task, status);
            case tControlOperation::kStart: return input.start(*task);
            case tControlOperation::kStop: return input.stop(*task);
            case tControlOperation::kUncommit: return input.giveBack(*task);
            default: break;
            }
        if constexpr (isFrontEnd)
            if (request == kChangeRange || request == kChangeTerminals) {
                if (!in || !out) return raise(status, kNullPointer);
                input.changeEntry(*task, request, *in, status);
                out->writeU32(1, status);
            }
    }

    void waitForSampleClock(u32 request, tFixedSizeControlParameterBlock* in, tStatus2& status) {
        if (request != tWaitRequest::kWait && request != tWaitRequest::kSetTimeoutAndWait) return;
        if (request == tWaitRequest::kSetTimeoutAndWait && in) sampleClock.timeout = in->readU32(status);
        const auto countClocks = [&] {
            board->analogInput->catchUp();
            return board->analogInput->getScanCount();
        };
        if (status.isNotFatal())
            sampleClock.wait(countClocks, settings.wfnscCount, settings.wfnscOption ? kLateReadWarning : kLateRead,
                             status);
    }

    tComputer& computer;
    const u32 runtime;
    tBoard* board = nullptr;
    std::shared_ptr<tAITask> task;
    std::atomic<bool> isAborted = false; // nothing waits for samples meanwhile
    tSampleClockWait sampleClock{isAborted};
    Fields settings;
    std::optional<tAIReader> reader;
};

constexpr tSupervisorClass kClasses[]{
    {"nZVQLR100::tBaseAIScanningFrontEndSupervisor", create<tAISupervisor<&tAITask::frontEnd>>},
    {"nZVQLR100::tBaseAITimingControllerSupervisor", create<tAISupervisor<&tAITask::timing>>},
    {"nZVQLR100::tBaseAI_ADCSupervisor", create<tAISupervisor<&tAITask::adc>>},
    {"nZVQLR100::tBaseAIDeviceFIFOSupervisor", create<tAISupervisor<&tAITask::fifo>>},
    {"nZVQLR100::tBaseAISubsystemSupervisor", create<tAISupervisor<&tAITask::subsystem>>},
    {"nZVQLR100::tAIImmediateTransferSupervisor", create<tAISupervisor<&tAITask::transfer>>},
    {"nZVQLR100::tAIImmediateDMATransferSupervisor", create<tAISupervisor<&tAITask::transfer>>},
    {"nZVQLR100::tNessardTarskAIImmediateTransferSupervisor", create<tAISupervisor<&tAITask::transfer>>},
    {"nZVQLR100::tNessardTarskAIImmediateDMATransferSupervisor", create<tAISupervisor<&tAITask::transfer>>},
    {"nZVQLR100::tBaseAI_DMATransferSupervisor", create<tAISupervisor<&tAITask::dmaTransfer>>},
    {"nZVQLR100::tNessardTarskAIBulkTransferSupervisor", create<tAISupervisor<&tAITask::dmaTransfer>>},
    {"nZVQLR100::tBaseAIInterruptTransferSupervisor", create<tAISupervisor<&tAITask::interruptTransfer>>},
    {"nZVQLR100::tBaseAI_WFNSCSupervisor", create<tAISupervisor<&tAITask::waiting>>},
};

}

std::unique_ptr<nZVMRL100::iKernelSupervisor> createAISupervisor(std::string_view className, u32 runtimeID,
                                                                 tComputer& computer) {
    return createFromTable(kClasses, className, runtimeID, computer);
}

}

#pragma once
// The kernel side of a simulated board's analog input. It keeps the settings of every task, gives the converter to the
// one that starts, and tells the primitives of the other side how that task reads.

#include "framework/runtime/kernel.h"
#include "plugin/settings/fields/ai_listeners.h"
#include "plugin/settings/fields/ai_timing.h"
#include "plugin/settings/fields/ai_transfer.h"
#include "simulation/converter.h"
#include "simulation/scan_ring.h"

namespace nSimulation {

// The primitives of a task that concern this side. Their supervisors share it.
struct tAITask {
    nZVQLR100::tAIScanningFrontEndFields frontEnd;
    nZVQLR100::tAITimingControllerFields timing;
    nZVQLR100::tAI_ADCFields adc;
    nZVQLR100::tAIDeviceFIFOFields fifo;
    nZVQLR100::tAISubsystemFields subsystem;
    nZVQLR100::tAIImmediateTransferFields transfer;
};

class tAnalogInput {
  public:
    explicit tAnalogInput(const tDeviceDescriptor& board)
        : converter(board), sampleBytes(board.analogInput->sampleBytes) {}

    // The one task of a runtime.
    std::shared_ptr<tAITask> getTask(u32 runtimeID);
    // What changes takes effect at once.
    template <class Fields> void set(tAITask& task, Fields tAITask::*primitive, const Fields& settings) {
        const std::lock_guard guard(lock);
        task.*primitive = settings;
        if (&task == running) program();
    }

    // One task at a time has the converter (-50006).
    void start(tAITask& task, tStatus2& status);
    void stop(tAITask& task);

    // Answers a primitive of the other side, for the task that runs.
    std::unique_ptr<nZVMRL100::iKernelListener> listen(std::string_view primitive);

    tConverter converter;

  private:
    struct tListener;

    void program();
    void answer(std::string_view primitive, u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status);
    void answerTiming(u32 request, std::span<u8> out, tStatus2& status);
    void answerTransfer(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status);
    void answerRing(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status);

    const u32 sampleBytes;
    std::mutex lock;
    std::map<u32, std::weak_ptr<tAITask>> tasks;
    tAITask* running = nullptr;
    std::shared_ptr<tScanRing> ring;
};

}

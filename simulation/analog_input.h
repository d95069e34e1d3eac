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

// The primitives of a task that concern this side.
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

    // Tasks are known by the runtime that their primitives belong to. What changes takes effect at once.
    template <class Fields> void set(u32 task, Fields tAITask::*primitive, const Fields& settings) {
        const std::lock_guard guard(lock);
        tasks[task].*primitive = settings;
        if (task == running) program();
    }
    void forget(u32 task);

    // One task at a time has the converter (-50006).
    void start(u32 task, tStatus2& status);
    void stop(u32 task);

    // Answers a primitive of the other side, for the task that runs.
    std::unique_ptr<nZVMRL100::iKernelListener> listen(std::string_view primitive);

    tConverter converter;

  private:
    static constexpr u32 kNobody = 0;

    struct tListener;

    void program();
    void answer(std::string_view primitive, u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status);
    void answerTiming(u32 request, std::span<u8> out, tStatus2& status);
    void answerTransfer(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status);
    void answerRing(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status);

    const u32 sampleBytes;
    std::mutex lock;
    std::map<u32, tAITask> tasks;
    u32 running = kNobody;
    std::shared_ptr<tScanRing> ring;
};

}

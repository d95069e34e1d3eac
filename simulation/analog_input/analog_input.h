#pragma once
// The kernel side of a simulated board's analog input. It keeps the settings of every task, gives the converter to the
// one that is committed, and tells the primitives of the other side how that task reads.

#include "framework/runtime/kernel.h"
#include "plugin/settings/fields/ai_listeners.h"
#include "plugin/settings/fields/ai_timing.h"
#include "plugin/settings/fields/ai_transfer.h"
#include "simulation/analog_input/acquisition.h"
#include "simulation/analog_input/comparator.h"
#include "simulation/analog_input/scan_ring.h"
#include "simulation/analog_input/scan_timing.h"

#include <optional>

namespace nSimulation {

// The primitives of a task that concern this side. Their supervisors share it.
struct tAITask {
    nZVQLR100::tAIScanningFrontEndFields frontEnd;
    nZVQLR100::tAITimingControllerFields timing;
    nZVQLR100::tAI_ADCFields adc;
    nZVQLR100::tAIDeviceFIFOFields fifo;
    nZVQLR100::tAISubsystemFields subsystem;
    nZVQLR100::tAIImmediateTransferFields transfer;
    nZVQLR100::tAI_DMATransferFields dmaTransfer;
    nZVQLR100::tAIInterruptTransferFields interruptTransfer;
    nZVQLR100::tAI_WFNSCFields waiting;

    u64 scansBeforeChange = 0; // of this run, before the last change of the scan list
};

class tAnalogInput final : iSubsystem {
  public:
    using tFixedSizeControlParameterBlock = nZVMRL100::tFixedSizeControlParameterBlock;

    tAnalogInput(const tDeviceDescriptor& board, tTerminals& signals);

    // Gives the one task of a runtime.
    std::shared_ptr<tAITask> getTask(u32 runtimeID);
    // What changes takes effect at once.
    template <class Fields> void set(tAITask& task, Fields tAITask::*primitive, const Fields& settings) {
        const std::lock_guard guard(lock);
        catchUp();
        task.*primitive = settings;
        if (&task == running) program(task);
    }

    // One task at a time has the converter (kWrongState), and only with all the settings that it needs (kUndefined).
    void take(tAITask& task, tStatus2& status);
    // A task asks this before its routes are made, so that running tasks see nothing of one that is refused.
    void checkFree(tStatus2& status);
    void giveBack(tAITask& task);

    // These make the clocked acquisition of the task that has the converter ready for a start trigger, start it by
    // software, and stop it. Its routes have to stand by then. A task without a clock reads on demand.
    void arm(tAITask& task, tStatus2& status);
    void start(tAITask& task);
    void stop(tAITask& task);
    // Takes the scans that are due by now, and gives that moment.
    tBoardTime catchUp() { return terminals.subsystems.catchUp(); }
    // How many scans the run has completed so far.
    u32 getScanCount();
    // Whether the last clocked run takes no more scans: it has them all, was stopped or has failed.
    bool isOver();

    // Gives a channel another range or other terminals from the next scan on.
    void changeEntry(tAITask& task, u32 request, tFixedSizeControlParameterBlock& change, tStatus2& status);

    // What the analog triggers compare; empty while they are unused.
    void setComparator(const std::optional<nZVQLR100::tAnalogTriggerFields>& wanted);

    // Answers a primitive of the other side, for the task that runs.
    std::unique_ptr<nZVMRL100::iKernelListener> listen(std::string_view primitive);

    tConverter converter;

  private:
    struct tListener;

    void program(const tAITask& task);
    bool isRunning() const override { return acquisition && !acquisition->getEnd(); }
    tBoardTime getNextTime() const override { return acquisition->getNextTime(); }
    void act(tBoardTime when, tBoardTime until) override;
    void advance(tBoardTime) override { acquisition->flush(); }
    bool hasLostSamples() const override { return acquisition->hasLostSamples() || (ring && ring->hasFailed()); }
    void giveUp() override;
    void endRing();
    void compare(tBoardTime now);
    std::shared_ptr<tScanBuffer> findBuffer(const tAITask& task, tStatus2& status);
    // Lets a reader that waits for an event sleep until there can be something for it.
    void serve(u64 event);
    void answer(std::string_view primitive, u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status);
    void answerTiming(u32 request, std::span<u8> out, tStatus2& status);
    void answerTransfer(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status);
    void answerRing(u32 request, std::span<const u8> in, std::span<u8> out, tStatus2& status);

    tTerminals& terminals;
    std::recursive_mutex& lock = terminals.subsystems.lock;
    std::map<u32, std::weak_ptr<tAITask>> tasks;
    tAITask* running = nullptr;
    std::shared_ptr<tScanRing> ring;
    u64 samplesArrived = 0; // the event for which a reader on demand waits
    std::optional<tAcquisition> acquisition;
    std::optional<nZVQLR100::tAnalogTriggerFields> trigger;
    std::optional<tComparator> comparator;
};

}

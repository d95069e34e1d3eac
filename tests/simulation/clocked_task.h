/*
 * Builds an analog-input task from settings managers, a DMA expert and routes that share one
 * tTask, and runs it on a simulated board. A test adjusts the public settings, may call limit()
 * and route(), and then calls start(), which commits the settings, fills a fresh runtime from the
 * task and runs the control operations. Only then is there a stream for read(). Input 0 is driven
 * with 10 V per second of board time, so read() can turn codes back into moments.
 */
#pragma once
// A clocked analog-input task, put together the way experts do it. The voltage at its input tells the time, so each
// sample says when it was taken.

#include "framework/experts/settings_manager.h"
#include "framework/routing/route_specifier.h"
#include "framework/streaming/buffer_stream.h"
#include "framework/streaming/dma_expert.h"
#include "plugin/settings/ai_scan.h"
#include "plugin/settings/ai_timing.h"
#include "plugin/settings/ai_transfer.h"
#include "plugin/settings/analog_trigger.h"
#include "tests/simulation/task_on_board.h"

#include <cmath>
#include <deque>

class tClockedTask {
  public:
    using tTransferCode = nZVQLR100::tAITransferCode;

    // One channel, and a scan each millisecond until it is stopped.
    tClockedTask(nSimulation::tBoard& plugged, tStatus2& outcome) : board(plugged), status(outcome) {
        // At 10 V per second the 16-bit codes, which read() takes to span -10 V to 10 V, run out
        // after one second of board time. A test with later scans needs a flatter ramp and a
        // matching divisor in read().
        board.getAnalog().drive(0, [](double time) { return 10.0 * time; });
        set(frontEnd, "AIScanningFrontEnd", "nZVQLR100::tBaseAIScanningFrontEndSupervisor");
        set(timing, "AITimingController", "nZVQLR100::tBaseAITimingControllerSupervisor");
        set(trigger, "AnalogTrigger", "nZVQLR100::tBaseAnalogTriggerSupervisor");
        set(subsystem, "AISubsystem", "nZVQLR100::tBaseAISubsystemSupervisor");
        set(interrupts, "AIInterruptTransfer", "nZVQLR100::tBaseAIInterruptTransferSupervisor");
        set(transfer, "AI_DMATransfer", "nZVQLR100::tBaseAI_DMATransferSupervisor");
        set(immediate, "AIImmediateTransfer", "nZVQLR100::tAIImmediateTransferSupervisor");
        set(adc, "AI_ADC", "nZVQLR100::tBaseAI_ADCSupervisor");
        set(fifo, "AI_FIFO", "nZVQLR100::tBaseAIDeviceFIFOSupervisor");
        dma.initialize(task, status);
        // One channel gives one 16-bit code, hence 2 bytes a scan, and read() relies on that size.
        // At a scan each millisecond the buffer holds 100 ms.
        dma.getStream().bufferScans = 100;
        dma.getStream().bytesPerScan = 2;

        frontEnd.settings.scanList.entries.resize(1);
        frontEnd.settings.scanList.entries[0].firstTerminal = 0;
        frontEnd.settings.scanList.entries[0].secondTerminal = nBoards::nTerminal::ground;
        auto& clock = timing.settings.configuration;
        clock.timingMode = nZVQLR100::tAITimingMode::kBySampleClock;
        // These ticks make up the millisecond between scans, so one tick is 50 ns.
        clock.sampleDivisor = 20'000;
        clock.convertDivisor = 280;
        clock.convertDelay = 3;
        subsystem.settings.transferMechanism = tTransferCode::kDMA;
    }

    // Call it before start(), which copies the pretrigger count to the stream and commits the
    // timing.
    void limit(u32 pretrigger, u32 posttrigger) {
        timing.settings.configuration.acquisitionSize = nZVQLR100::tAIAcquisitionSize::kFinite;
        timing.settings.configuration.pretriggerSamples = pretrigger;
        timing.settings.configuration.posttriggerSamples = posttrigger;
    }
    // Compiles the route at once but leaves its commit to start(), so a route added after that
    // stays out of the running task.
    void route(const char16_t* source, const char16_t* destination, bool isInverted = false) {
        auto& added = routes.emplace_back();
        added.initialize(task, status);
        added.setDefaultDevice(board.getGUID(), status);
        added.setSource(source, status);
        added.setDestination(destination, status);
        added.setSignalModifiers(isInverted ? tSignalModifiers::kInverted : tSignalModifiers::kNone, status);
        added.compile(status);
    }

    void start() {
        // The stream is told of pretrigger scans before dma.configure(): after limit(10, 5) it has
        // 10 of them and awaits a trigger, after limit(0, 5) it does not.
        dma.getStream().pretriggerScans = timing.settings.configuration.pretriggerSamples;
        dma.getStream().awaitsTrigger = dma.getStream().pretriggerScans != 0;
        if (subsystem.settings.transferMechanism != tTransferCode::kImmediate) dma.configure(status);
        // Both ways of transfer get the same kernel primitive, as the mechanism decides only below
        // which of them is committed. The ID must be in place by then.
        transfer.settings.dmaValue1 = interrupts.settings.bufferPrimitiveID = dma.getKernelPrimitiveID();
        // Without a source the trigger is not committed, and the search for its primitive below
        // decides whether it gets a control operation.
        if (trigger.settings.sourceSelector != nZVQLR100::tComparatorSource::kNone) trigger.commit(status);
        frontEnd.commit(status);
        adc.commit(status);
        fifo.commit(status);
        timing.commit(status);
        subsystem.commit(status);
        (subsystem.settings.transferMechanism == tTransferCode::kInterrupts ? interrupts.commit(status)
                                                                            : transfer.commit(status));
        if (subsystem.settings.transferMechanism == tTransferCode::kImmediate) immediate.commit(status);
        runtime = tRuntime::create("", status);
        // The runtime is filled from the task here, so the experts must have committed their
        // settings by now.
        task.apply(*runtime, status);
        runtime->reserve(status);
        runtime->commit(status);

        tOperations operations;
        // The order counts: routes and trigger are committed before the subsystem, and the DMA
        // operations come before the subsystem's start, so that the transfer is ready when the
        // first scan arrives.
        for (const auto& each : routes) operations.add(each.getCommitControlOperation(status), status);
        if (task.findPrimitive(trigger.getPrimitiveID()))
            operations.add({trigger.getPrimitiveID(), tControlOperation::kCommit}, status);
        operations.add({subsystem.getPrimitiveID(), tControlOperation::kCommit}, status);
        dma.addStartControlOperations(operations, status);
        operations.add({subsystem.getPrimitiveID(), tControlOperation::kPrepareStart}, status);
        operations.add({subsystem.getPrimitiveID(), tControlOperation::kStart}, status);
        nZVMEL200::tControlSequence().run(*runtime, operations, status);
        // Taken once the start operations have run; read() counts its times from here.
        begin = board.terminals.clock.getNow();
    }

    // Usable only after start(), which creates the runtime. Immediate transfer has a stream of its
    // own, while DMA and interrupts share that of the DMA expert.
    nZVMSRL100::iInputStream& getStream() {
        const u32 id = subsystem.settings.transferMechanism == tTransferCode::kImmediate ? immediate.getPrimitiveID()
                                                                                         : dma.getStreamPrimitiveID();
        return *castTo<nZVMSRL100::iInputStream>(runtime->getStream(id, status), status);
    }
    // When each scan was taken, in whole milliseconds since the start.
    std::vector<int> read(u32 scans, tStatus2& outcome, u32 timeout = 10'000) {
        std::vector<i16> codes(scans);
        // If fewer scans arrive than were asked for, the vector shrinks to their number. Errors of
        // reading go to outcome, those of finding the stream to status.
        codes.resize(
            getStream().read(scans, timeout, {reinterpret_cast<u8*>(codes.data()), scans * 2}, nullptr, outcome));
        std::vector<int> times;
        // Example: after a start at 0.25 s, code 8225 means 2.5101 V, hence 0.2510 s, and the
        // result is 1.
        const double start = nSimulation::toSeconds(begin);
        for (const i16 code : codes)
            times.push_back(static_cast<int>(std::lround((code * 20.0 / 65536.0 / 10.0 - start) * 1000.0)));
        return times;
    }

    nSimulation::tBoard& board;
    tStatus2& status;
    tTask task;
    nZVMEL200::tSettingsManager<nZVQLR100::tAIScanningFrontEndSettings> frontEnd;
    nZVMEL200::tSettingsManager<nZVQLR100::tAITimingControllerSettings> timing;
    nZVMEL200::tSettingsManager<nZVQLR100::tAnalogTriggerSettings> trigger;
    nZVMEL200::tSettingsManager<nZVQLR100::tAISubsystemSettings> subsystem;
    nZVMEL200::tSettingsManager<nZVQLR100::tAIInterruptTransferSettings> interrupts;
    nZVMEL200::tSettingsManager<nZVQLR100::tAI_DMATransferSettings> transfer;
    nZVMEL200::tSettingsManager<nZVQLR100::tAIImmediateTransferSettings> immediate;
    nZVMEL200::tSettingsManager<nZVQLR100::tAI_ADCSettings> adc;
    nZVMEL200::tSettingsManager<nZVQLR100::tAIDeviceFIFOSettings> fifo;
    tInputDMADataTransferExpert dma;
    // A deque leaves its earlier elements in place when one is added, so references to a specifier
    // stay valid.
    std::deque<tRouteSpecifier> routes;
    // Declared after the task and its experts, and therefore destroyed before them.
    std::unique_ptr<tRuntime> runtime;

  private:
    // Registers a manager with the task under its supervisor's name, and ties its settings to this
    // board by GUID.
    template <class Manager> void set(Manager& manager, const char* name, const char* supervisor) {
        manager.initialize(task, {tEnvironmentID::kKernel, 0, {}}, supervisor, status);
        manager.settings.identifier = {board.getGUID(), name, 0};
    }

    nSimulation::tBoardTime begin = 0;
};

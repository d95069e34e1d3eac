/*
 * Builds and drives a complete analog-input task for tests. Construction fills in the settings,
 * `commit` registers one supervisor for each part and takes the runtime through reserve and
 * commit, and `start` and `stop` then switch the subsystem and the transfer by control requests.
 * Settings have to be changed before `commit`, which hands them to the runtime. Errors of these
 * steps gather in the shared `status`, while `read` reports its outcome to the caller.
 */
#pragma once
// An analog-input task that reads on demand, put together the way configuration does it.

#include "framework/broker/instance.h"
#include "framework/runtime/control_operation.h"
#include "framework/runtime/runtime.h"
#include "framework/streaming/stream.h"
#include "plugin/settings/ai_scan.h"
#include "plugin/settings/ai_timing.h"
#include "plugin/settings/ai_transfer.h"
#include "simulation/computer.h"

class tReadTask {
  public:
    // Terminals 0 and 1 against ground; change the settings before `start`.
    explicit tReadTask(nSimulation::tBoard& plugged) : board(plugged), runtime(tRuntime::create("", status)) {
        // The order of the entries is the order of the samples in a scan: terminal 0 first, then
        // 1.
        for (i32 terminal : {0, 1}) {
            nZVQLR100::tAIScanListEntry entry;
            entry.firstTerminal = terminal;
            entry.secondTerminal = nBoards::nTerminal::ground;
            frontEnd.scanList.entries.push_back(entry);
        }
        timing.configuration.timingMode = nZVQLR100::tAITimingMode::kBySoftware;
        // Two samples of two bytes each. `read` sizes its memory by the same figure, so a longer
        // scan list needs a change in both places.
        transfer.bytesPerScan = 4;
    }

    // Takes the task up to the phase in which it could start.
    void commit(const char* transferClass = "nZVQLR100::tAIImmediateTransferSupervisor") {
        tRuntimeSpecificationChangeList changes;
        // The identifier and the ID are stored in the settings before they are handed over, since
        // the change list takes them from there. The ID comes back so that control requests can
        // address the supervisor.
        const auto add = [&](auto& settings, const char* name, const char* supervisor, u32 environment) {
            settings.identifier = {board.getGUID(), name, 0};
            const u32 id = runtime->allocatePrimitiveID(status);
            settings.setRuntimePrimitiveID(id, status);
            changes.reserve(settings, supervisor, {environment, 0, ""}, status);
            return id;
        };
        add(frontEnd, "AIScanningFrontEnd", "nZVQLR100::tBaseAIScanningFrontEndSupervisor", tEnvironmentID::kKernel);
        add(timing, "AITimingController", "nZVQLR100::tBaseAITimingControllerSupervisor", tEnvironmentID::kKernel);
        nZVQLR100::tAI_ADCSettings adc;
        nZVQLR100::tAIDeviceFIFOSettings fifo;
        add(adc, "AI_ADC", "nZVQLR100::tBaseAI_ADCSupervisor", tEnvironmentID::kKernel);
        add(fifo, "AI_FIFO", "nZVQLR100::tBaseAIDeviceFIFOSupervisor", tEnvironmentID::kKernel);
        subsystemID = add(subsystem, "AISubsystem", "nZVQLR100::tBaseAISubsystemSupervisor", tEnvironmentID::kKernel);
        add(transfer, "AIImmediateTransfer", transferClass, tEnvironmentID::kKernel);
        // The same settings go in a second time under another name, for the half that runs in the
        // process. This overwrites the identifier and ID of the kernel half, and `userID` names
        // the half that reads.
        userID = add(transfer, "AIImmediateTransferUser", transferClass, tEnvironmentID::kProcess);
        runtime->apply(changes, status);
        runtime->reserve(status);
        runtime->commit(status);
    }

    void start() {
        // The subsystem goes first and the transfer's user half second; `stop` undoes them in
        // reverse, so the reader is ended before the converter.
        runtime->control(subsystemID, tControlOperation::kCommit, nullptr, nullptr, status);
        runtime->control(userID, tControlOperation::kCommit, nullptr, nullptr, status);
    }
    void stop() {
        runtime->control(userID, tControlOperation::kUncommit, nullptr, nullptr, status);
        runtime->control(subsystemID, tControlOperation::kUncommit, nullptr, nullptr, status);
    }

    nZVMSRL100::iInputStreamPrimitiveSupervisor* getSupervisor() {
        // A status of its own lets the lookup work after the task has failed, and lets another
        // thread call this while the first one reads.
        tStatus2 own;
        return castTo<nZVMSRL100::iInputStreamPrimitiveSupervisor>(runtime->getSupervisor(userID, own), own);
    }

    // Reads scans of two samples each.
    std::vector<i16> read(u32 scans, tStatus2& outcome, u32 timeout = 10'000,
                          nZVMSRL100::iReadCallbacks* callbacks = nullptr) {
        // Room for all that was asked for, then cut down to the whole scans that came: three
        // wanted and one delivered leaves two samples. An empty result thus means that no scan was
        // read.
        std::vector<i16> samples(scans * 2);
        auto* supervisor = getSupervisor();
        const u32 count = supervisor->getInputStream(status)->read(
            scans, timeout, {reinterpret_cast<u8*>(samples.data()), samples.size() * 2}, callbacks, outcome);
        samples.resize(count * 2);
        return samples;
    }

    nSimulation::tBoard& board;
    // Stands before `runtime` because the constructor passes it to `tRuntime::create` while the
    // members are being initialised.
    tStatus2 status;
    std::unique_ptr<tRuntime> runtime;
    nZVQLR100::tAIScanningFrontEndSettings frontEnd;
    nZVQLR100::tAITimingControllerSettings timing;
    nZVQLR100::tAISubsystemSettings subsystem;
    nZVQLR100::tAIImmediateTransferSettings transfer;
    u32 subsystemID = 0, userID = 0;
};

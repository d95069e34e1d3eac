// The kernel-side supervisors of analog output, of both generations, by their class names.

#include "framework/status/catalogue/timing.h"
#include "plugin/settings/fields/ao_second_generation.h"
#include "plugin/settings/fields/wait_requests.h"
#include "simulation/analog_output/output_supervisor.h"
#include "simulation/analog_output/output_writer.h"
#include "simulation/supervisors/supervisor_class.h"
#include "simulation/timing/sample_clock_wait.h"

namespace nSimulation {
namespace {

using namespace nZVQLR100;

// One DAC of the first generation, or all of a task in the second.
template <class Fields> class tDACSupervisor final : public tOutputSupervisor {
  public:
    using tOutputSupervisor::tOutputSupervisor;
    ~tDACSupervisor() { giveBack(); }

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        const auto sent = readSettings<Fields>(externalForm, primitiveID, status);
        setups.clear();
        if constexpr (isSecondGeneration) {
            for (const tAORefactorDACEntry& entry : sent.channels) {
                findBoard(entry.identifier.device, status);
                setups.push_back(entry);
            }
        } else {
            findBoard(sent.identifier.device, status);
            setups.push_back(sent);
            setups.back().channel = static_cast<u32>(sent.identifier.number);
            writer.dacPrimitives = {primitiveID};
            isOffsetBinary = sent.isOffsetBinary != 0;
        }
        noteSettings(status);
    }

    // A DAC of the first generation takes single codes itself.
    nZVORB100::tObject* getStream() override { return isSecondGeneration ? nullptr : &writer; }

  private:
    static constexpr bool isSecondGeneration = std::is_same_v<Fields, tAORefactorDACFields>;

    void serve(u32 request, tBlock*, tBlock* out, tStatus2& status) override {
        if (request == tControlOperation::kCommit) return take(status);
        if (request == tControlOperation::kUncommit) return release();
        if (!isSecondGeneration) return accept(request, status);
        switch (request) {
        case tAORequest::kGroundReference:
        case tAORequest::kReleaseReference:
            return getEngine().groundReference(task.get(), request == tAORequest::kGroundReference);
        case tAORequest::kReadConditionA:
        case tAORequest::kReadConditionB:
            if (!out) return raise(status, kNullPointer);
            for (const tDACSetup& setup : setups)
                out->writeU32(getEngine().conditions.at(setup.channel)[request - tAORequest::kReadConditionA], status);
            return;
        default: return accept(request, status);
        }
    }

    // All or none.
    void take(tStatus2& status) {
        guarded(status, [&] {
            std::vector<u32>& channels = task->dacs[primitiveID];
            channels.reserve(setups.size());
            for (const tDACSetup& setup : setups) {
                getEngine().takeDAC(task.get(), setup, isOffsetBinary, status);
                if (status.isNotFatal()) channels.push_back(setup.channel);
            }
        });
        if (status.isFatal()) release();
    }

    void release() {
        if (isSecondGeneration) getEngine().groundReference(task.get(), false);
        if (const auto taken = task->dacs.extract(primitiveID))
            for (const u32 channel : taken.mapped()) getEngine().giveBackDAC(task.get(), channel);
    }

    u32 primitiveID = kNoPrimitive;
    std::vector<tDACSetup> setups;
    bool isOffsetBinary = false;
    tAOWriter writer{*task};
};

class tGroundSupervisor final : public tOutputSupervisor {
  public:
    using tOutputSupervisor::tOutputSupervisor;
    ~tGroundSupervisor() { giveBack(); }

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        findBoard(readSettings<tAOGroundRefFields>(externalForm, status).identifier.device, status);
        noteSettings(status);
    }

  private:
    void serve(u32 request, tBlock*, tBlock*, tStatus2& status) override {
        if (request == tAORequest::kGroundReference) return getEngine().groundReference(task.get(), true);
        if (request != tAORequest::kReleaseReference && request != tControlOperation::kUncommit)
            return accept(request, status);
        getEngine().groundReference(task.get(), false);
    }
};

// The transfer to the DACs of the first generation, and the immediate transfer of the second.
template <class Fields> class tWriteSupervisor final : public tOutputSupervisor {
  public:
    using tOutputSupervisor::tOutputSupervisor;

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        const auto sent = readSettings<Fields>(externalForm, status);
        if constexpr (std::is_same_v<Fields, tAO_DACTransferFields>)
            writer.dacPrimitives = sent.dacPrimitives;
        else
            writer.dacPrimitives = {sent.dacPrimitive};
        writer.isSimultaneous = sent.isSimultaneous != 0;
        if (writer.isSimultaneous && sent.timingPrimitive == kNoPrimitive) raise(status, kUndefined);
        noteSettings(status);
    }

    nZVORB100::tObject* getStream() override { return &writer; }

  private:
    void serve(u32 request, tBlock*, tBlock*, tStatus2& status) override { accept(request, status); }

    tAOWriter writer{*task};
};

// The FIFO of the first generation, and the bulk transfer of the second.
template <class Fields> class tFeedSupervisor final : public tOutputSupervisor {
  public:
    using tOutputSupervisor::tOutputSupervisor;

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        const auto sent = readSettings<Fields>(externalForm, status);
        findBoard(sent.identifier.device, status);
        streamPrimitive = sent.sourcePrimitive;
        if constexpr (std::is_same_v<Fields, tAO_FIFOFields>) task->fifoChannels = sent.channels;
        noteSettings(status);
    }

  private:
    void serve(u32 request, tBlock*, tBlock*, tStatus2& status) override {
        accept(request, status);
        if (request == tControlOperation::kCommit) task->feed = {streamPrimitive};
        if (request == tControlOperation::kUncommit) task->feed.reset();
        if (request == tControlOperation::kStart && !task->feed) raise(status, kWrongState);
        if (task->feed && (request == tControlOperation::kStart || request == tControlOperation::kStop))
            task->feed->hasStarted = request == tControlOperation::kStart;
    }

    u32 streamPrimitive = kNoPrimitive;
};

template <class Fields> class tTimingSupervisor final : public tOutputSupervisor {
  public:
    using tOutputSupervisor::tOutputSupervisor;
    ~tTimingSupervisor() { giveBack(); }

    void setSettings(std::span<const u8> externalForm, tStatus2& status) override {
        const auto sent = readSettings<Fields>(externalForm, status);
        findBoard(sent.identifier.device, status);
        if constexpr (isFirstGeneration) {
            program(sent, sent.outputMode == tOutputMode::kFinite);
            allowedLateCalls = sent.waitCount;
            lateCode = sent.lateIsWarning ? kMissedSampleClockWarning : kMissedSampleClock;
        } else {
            program(sent.record, !sent.record.isContinuous && sent.record.hasBuffer);
            task->fifoChannels = sent.record.channels;
        }
        noteSettings(status);
    }

    void control(u32 request, tBlock* in, tBlock* out, tStatus2& status) override {
        tOutputSupervisor::control(request, in, out, status);
        if (status.isNotFatal() && isWait(request)) // others may use the board in the meantime
            sampleClock.wait([&] { return getEngine().getScanCount(); }, allowedLateCalls, lateCode, status);
    }

  private:
    static constexpr bool isFirstGeneration = std::is_same_v<Fields, tAOTimingControllerFields>;
    static constexpr u32 kSetDivisor = isFirstGeneration ? tAORequest::kSetDivisor : tAORequest::kRefactorSetDivisor;
    static constexpr u32 kCountScans = isFirstGeneration ? tAORequest::kCountScans : tAORequest::kRefactorCountScans;

    static bool isWait(u32 request) {
        return isFirstGeneration && (request == tWaitRequest::kWait || request == tWaitRequest::kSetTimeoutAndWait);
    }

    void program(const auto& sent, bool isFinite) {
        timing = {sent.divisor, sent.startDelay};
        if (isFinite) timing.totalScans = u64(sent.blocks - 1) * sent.updatesPerBlock + sent.updatesInLastBlock;
        hasBuffer = sent.hasBuffer != 0;
    }

    void serve(u32 request, tBlock* in, tBlock* out, tStatus2& status) override {
        tOutputEngine& engine = getEngine();
        switch (request) {
        case tControlOperation::kCommit: return engine.takeTiming(task.get(), status);
        case tControlOperation::kStart: return start(status);
        case tControlOperation::kStop: sampleClock.stop(); return engine.stop(task.get());
        case tControlOperation::kUncommit: return engine.giveBackTiming(task.get());
        case kSetDivisor:
            if (!in || !out) return raise(status, kNullPointer);
            return out->writeU32(engine.setDivisor(task.get(), in->readU32(status)), status);
        case kCountScans:
            if (!out) return raise(status, kNullPointer);
            return out->writeU64(engine.getScanCount(), status);
        default: break;
        }
        if (!isWait(request)) return accept(request, status);
        if (request == tWaitRequest::kSetTimeoutAndWait && in) sampleClock.timeout = in->readU32(status);
    }

    void start(tStatus2& status) {
        std::shared_ptr<tScanBuffer> buffer;
        if (hasBuffer && task->feed && task->feed->hasStarted)
            buffer = tSharedScanBuffer::find(task->feed->streamPrimitive);
        if (hasBuffer && !buffer) return raise(status, kUndefined);
        sampleClock.restart();
        getEngine().start(task.get(), timing, std::move(buffer), task->fifoChannels, status);
    }

    tUpdateTiming timing;
    bool hasBuffer = false;
    tSampleClockWait sampleClock{task->isAborted};
    u32 allowedLateCalls = 0;
    i32 lateCode = 0;
};

// clang-format off
constexpr tSupervisorClass kClasses[]{
    {"nZVQLR100::tBaseAO_DACSupervisor",             create<tDACSupervisor<tAO_DACFields>>},
    {"nZVQLR100::tBaseAOGroundRefSupervisor",        create<tGroundSupervisor>},
    {"nZVQLR100::tBaseAO_DACTransferSupervisor",     create<tWriteSupervisor<tAO_DACTransferFields>>},
    {"nZVQLR100::tBaseAO_FIFOSupervisor",            create<tFeedSupervisor<tAO_FIFOFields>>},
    {"nZVQLR100::tBaseAOTimingControllerSupervisor", create<tTimingSupervisor<tAOTimingControllerFields>>},
    {"nZVQLR100::tAO_DACSupervisor",                 create<tDACSupervisor<tAORefactorDACFields>>},
    {"nZVQLR100::tAOImmedTransferSupervisor",        create<tWriteSupervisor<tAOImmedTransferFields>>},
    {"nZVQLR100::tNessardAOBulkTransferSupervisor",  create<tFeedSupervisor<tOutputDMATransferFields>>},
    {"nZVQLR100::tAOTimingControllerSupervisor",     create<tTimingSupervisor<tOutputTimingControllerFields>>},
};
// clang-format on

}

std::unique_ptr<nZVMRL100::iKernelSupervisor> createAOSupervisor(std::string_view className, u32 runtimeID,
                                                                 tComputer& computer) {
    return createFromTable(kClasses, className, runtimeID, computer);
}

}

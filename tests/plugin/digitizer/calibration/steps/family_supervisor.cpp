// The runtime side of the simulated digitizer: its mega primitive and the supervisor that hands it out.

#include "framework/runtime/control_operation.h"
#include "framework/runtime/passive_supervisor.h"
#include "plugin/settings/fields/digitizer/attribute_requests.h"
#include "tests/plugin/digitizer/calibration/steps/family_digitizer.h"

namespace {

using tBlock = tFixedSizeControlParameterBlock;
using tTargets = std::span<const std::span<u8>>;

// It refuses what no step uses.
class tFamilyPrimitive final : public iMegaPrimitive {
  public:
    // Keeps the fetch part alone. It has to come before a fetch or a question for record info,
    // since both use the last settings.
    void setSettings(const tGroupedUSettings& settings) override { wanted = settings.fetch; }
    // Serves the channels one after the other and stops after the first failure, which leaves the
    // remaining infos as they were. Targets and infos need one element per channel.
    void fetch(std::span<const u32> channels, double timeout, tTargets targets, std::span<tWaveformInfo> infos,
               tStatus2& status) override {
        for (std::size_t i = 0; i < channels.size() && status.isNotFatal(); ++i)
            infos[i] = tFamilyDigitizer::current->fetch(channels[i], timeout, wanted, targets[i], status);
    }
    // After a fatal status the count keeps its old value.
    void getRecordsDone(u32& count, tStatus2& status) override {
        if (status.isNotFatal()) count = tFamilyDigitizer::current->countRecords();
    }
    // The value is that of the TDC for the first record of the last settings.
    void getRecordInfo(u32& value, tStatus2& status) override {
        value = tFamilyDigitizer::current->getTdcValue(wanted.firstRecord, status);
    }

    void fetchRecords(std::span<const u32>, double, u32, tTargets, std::span<tWaveformInfo>, std::span<u32>,
                      tStatus2& status) override {
        refuse(status);
    }
    void isDone(i32&, tStatus2& status) override { refuse(status); }
    void getAvailableSampleCount(u32&, tStatus2& status) override { refuse(status); }
    void getAvailableSamples(double&, tStatus2& status) override { refuse(status); }
    void getActualCount(u32&, tStatus2& status) override { refuse(status); }
    void getAutoTriggerTimedOut(u32&, tStatus2& status) override { refuse(status); }
    // The comma raises the error first and then returns an empty value.
    tFixedTime getStartTimestamp(tStatus2& status) override { return refuse(status), tFixedTime(); }
    double getStartOffset(tStatus2& status) override { return refuse(status), 0.0; }
    void getDeviceValue(u32&, tStatus2& status) override { refuse(status); }
    void writeDeviceU32(u32, u32, u32, tStatus2& status) override { refuse(status); }
    void readDeviceU32(u32, u32, u32&, tStatus2& status) override { refuse(status); }
    void readDeviceU64(u32&, u32&, const std::array<u32, 5>&, tStatus2& status) override { refuse(status); }
    void writeDeviceU64(u32, u32, const std::array<u32, 6>&, tStatus2& status) override { refuse(status); }
    void readDeviceBytes(u32, u32, std::span<u8>, tStatus2& status) override { refuse(status); }
    void writeDeviceBytes(u32, u32, std::span<const u8>, tStatus2& status) override { refuse(status); }
    void sendCommand(u32, u32, u32, tStatus2& status) override { refuse(status); }
    void readBuffer(u32, u32, u32, std::span<u8>, tStatus2& status) override { refuse(status); }

  private:
    static void refuse(tStatus2& status) { raise(status, kUndefined); }

    tGroupedFetchRecord wanted;
};

// Owns the primitive and looks the digitizer up anew at each request, so it keeps no pointer to
// one that a test has destroyed.
class tFamilySupervisor final : public tPassiveSupervisor<tRegistered<tFamilySupervisor, iPrimitiveSupervisor>> {
  public:
    void initialize(const iPrimitiveSettings&, nZVORB100::tObject&, tStatus2&) override {}
    void setSettings(const iPrimitiveSettings&, tStatus2&) override {}

    // A fatal status on entry blocks every request, a stop included, and leaves the out block
    // unwritten.
    void control(u32 request, tBlock* in, tBlock* out, tStatus2& status) override {
        if (status.isFatal()) return;
        tFamilyDigitizer& digitizer = *tFamilyDigitizer::current;
        switch (request) {
        case tControlOperation::kCommit: return digitizer.commit(status);
        case tControlOperation::kStart: return digitizer.start();
        case tControlOperation::kStop: return digitizer.stop();
        case tControlOperation::kUncommit: return;
        // The address travels as a number, which works only within one process. The cast to the
        // interface comes first, because the receiver has to turn the number back into exactly
        // that pointer type. It is valid as long as this supervisor lives.
        case nMegaRequest::kGetPrimitive:
            return out->writeU64(reinterpret_cast<std::uintptr_t>(static_cast<iMegaPrimitive*>(&primitive)), status);
        case tAttributeRequest::kSetTriggerDac: {
            using enum tEdgeTriggerCondition;
            // The block holds two words in this order, the flag for the threshold and then the
            // code, so the flag is read in a statement of its own. The words 1 and 129 set the low
            // threshold to 129.
            const bool isLow = in->readU32(status);
            return digitizer.setTriggerDac(isLow ? lowThreshold : highThreshold, in->readU32(status));
        }
        default: raise(status, kUndefined);
        }
    }

  private:
    tFamilyPrimitive primitive;
};

// tFamilyDeviceExpert asks for the supervisor by this name.
REGISTER_CLASS_AS("tFamilySupervisor", tFamilySupervisor);

}

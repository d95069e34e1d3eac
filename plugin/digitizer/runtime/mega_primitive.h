#pragma once
// The one object through which a digitizer acquires and fetches. It owns the layers below it, chooses among them by its
// settings, and sends the automatic trigger when the signal's does not come.

#include "framework/platform/open_count.h"
#include "framework/platform/timer.h"
#include "plugin/digitizer/runtime/acquisition_type.h"
#include "plugin/digitizer/runtime/mega_primitive_interface.h"

namespace nZVHSDR4QLR100 {

// In the state `constructed` only `initialize` works; the other operations below raise kPrimitiveNotInitialized.
// In any other state they lead to:
//
//   initialize    commit      start     stop        uncommit      what needs the device
//   initialized   committed   running   committed   initialized   the same state
class tYurnMegaPrimitive final : public iMegaPrimitive {
  public:
    tYurnMegaPrimitive();
    ~tYurnMegaPrimitive();

    // Fetches and other operations that touch the device's memory are bracketed by the runtime's count.
    void initialize(bool simulated, tOpenCount& runtimeAccesses, tStatus2& status);
    void setDevicePrimitives(iDevicePrimitive* primary, iDevicePrimitive* secondary, tStatus2& status);
    // Joins the acquisition threads first.
    void clearDevicePrimitives();
    void setAbortFlag(const std::atomic<bool>* flag);
    void resetAbortFlag();

    void commit(const tGroupedUSettings& wanted, tStatus2& status);
    void start(tStatus2& status);
    void stop(tStatus2& status); // another thread may be fetching from the run
    void uncommit(tStatus2& status);
    // Sends the trigger to the acquisition type that an earlier operation has selected. Raises kDigitizerFault when
    // there is none.
    void sendSoftwareTrigger(u32 kind, tStatus2& status);

    void setSettings(const tGroupedUSettings& wanted) override { settings = wanted; }
    void fetch(std::span<const u32> channels, double timeout, std::span<const std::span<u8>> targets,
               std::span<tWaveformInfo> infos, tStatus2& status) override;
    void fetchRecords(std::span<const u32> channels, double timeout, u32 parameter,
                      std::span<const std::span<u8>> targets, std::span<tWaveformInfo> infos, std::span<u32> results,
                      tStatus2& status) override;

    void isDone(i32& done, tStatus2& status) override;
    void getRecordsDone(u32& count, tStatus2& status) override;
    void getAvailableSampleCount(u32& count, tStatus2& status) override;
    void getAvailableSamples(double& count, tStatus2& status) override;
    void getActualCount(u32& count, tStatus2& status) override;
    void getRecordInfo(u32& value, tStatus2& status) override;
    void getAutoTriggerTimedOut(u32& flag, tStatus2& status) override;
    tFixedTime getStartTimestamp(tStatus2& status) override;
    double getStartOffset(tStatus2& status) override;

    void getDeviceValue(u32& value, tStatus2& status) override;
    void writeDeviceU32(u32 a, u32 b, u32 value, tStatus2& status) override;
    void readDeviceU32(u32 a, u32 b, u32& value, tStatus2& status) override;
    void readDeviceU64(u32& low, u32& high, const std::array<u32, 5>& selectors, tStatus2& status) override;
    void writeDeviceU64(u32 low, u32 high, const std::array<u32, 6>& selectors, tStatus2& status) override;
    void readDeviceBytes(u32 a, u32 b, std::span<u8> data, tStatus2& status) override;
    void writeDeviceBytes(u32 a, u32 b, std::span<const u8> data, tStatus2& status) override;
    void sendCommand(u32 a, u32 b, u32 c, tStatus2& status) override;
    void readBuffer(u32 a, u32 b, u32 c, std::span<u8> data, tStatus2& status) override;

  private:
    enum class tState { constructed, initialized, committed, running };
    struct tLayers;

    template <class Body> void withKernel(tStatus2& status, Body body);
    template <class Body> void withType(tStatus2& status, Body body);
    template <class Body> void withProgress(tStatus2& status, Body body);
    template <class Body> void bracketed(tStatus2& status, Body body);
    template <class Fetch> void fetchOrTrigger(double timeout, tStatus2& status, Fetch fetchFrom);
    void selectType(tStatus2& status);
    bool hasAutoTrigger() const;
    u64 updateAutoTrigger(tStatus2& status);

    std::atomic<tState> state = tState::constructed;
    tGroupedUSettings settings;
    std::unique_ptr<tLayers> layers;
    iAcqType* currentType = nullptr; // among the layers
    tOpenCount* accesses = nullptr;
    tTimer autoTriggerTimer;
    bool autoTriggerTimedOut = false;
};

}

#pragma once
// What the users of a digitizer's runtime can do with it: fetch samples, follow the acquisition, reach the device. The
// request kGetPrimitive of the mega supervisor hands it out; the address is valid as long as that supervisor lives.

#include "framework/platform/fixed_time.h"
#include "plugin/digitizer/runtime/fetch_request.h"

namespace nZVHSDR4QLR100 {

// The requests of the mega supervisor beside the control operations.
namespace nMegaRequest {
constexpr u32 kGetPrimitive = 257; // answers the address of an iMegaPrimitive, as a u64
constexpr u32 kSendReferenceTrigger = 258, kSendTrigger0 = 259, kSendStartTrigger = 260, kSendTrigger1 = 261;
constexpr u32 kGetAutoTriggerTimedOut = 262; // answers a u32
}

class iMegaPrimitive {
  public:
    virtual ~iMegaPrimitive() = default;

    // The settings stay in force until the next commit or stream read.
    virtual void setSettings(const tGroupedUSettings& settings) = 0;

    // Fetches the records and samples that the settings name, with a target and an info for each waveform (tWaveforms).
    // The timeout is in seconds: 0 takes what is there, -1 waits without limit.
    virtual void fetch(std::span<const u32> channels, double timeout, std::span<const std::span<u8>> targets,
                       std::span<tWaveformInfo> infos, tStatus2& status) = 0;
    // Fetches them as raw samples that the device writes itself, with one result for each record.
    virtual void fetchRecords(std::span<const u32> channels, double timeout, u32 parameter,
                              std::span<const std::span<u8>> targets, std::span<tWaveformInfo> infos,
                              std::span<u32> results, tStatus2& status) = 0;

    // The result is 1 when done, 0 while running, and -1 after an abnormal end or when it is not known.
    virtual void isDone(i32& done, tStatus2& status) = 0;
    virtual void getRecordsDone(u32& count, tStatus2& status) = 0;
    // The number of samples that were acquired and not yet fetched from the last enabled channel.
    virtual void getAvailableSampleCount(u32& count, tStatus2& status) = 0;
    virtual void getAvailableSamples(double& count, tStatus2& status) = 0;
    // The record length.
    virtual void getActualCount(u32& count, tStatus2& status) = 0;
    // The info of the first record to fetch: 1 plus the counts from its trigger to the next sample.
    virtual void getRecordInfo(u32& value, tStatus2& status) = 0;
    // The flag is 1 when the automatic trigger fired because the signal did not trigger in time.
    virtual void getAutoTriggerTimedOut(u32& flag, tStatus2& status) = 0;
    virtual tFixedTime getStartTimestamp(tStatus2& status) = 0;
    virtual double getStartOffset(tStatus2& status) = 0;

    // Selectors and values pass to the device as they are. A read of 64 bits has 1 as its sixth selector.
    virtual void getDeviceValue(u32& value, tStatus2& status) = 0;
    virtual void writeDeviceU32(u32 a, u32 b, u32 value, tStatus2& status) = 0;
    virtual void readDeviceU32(u32 a, u32 b, u32& value, tStatus2& status) = 0;
    virtual void readDeviceU64(u32& low, u32& high, const std::array<u32, 5>& selectors, tStatus2& status) = 0;
    virtual void writeDeviceU64(u32 low, u32 high, const std::array<u32, 6>& selectors, tStatus2& status) = 0;
    virtual void readDeviceBytes(u32 a, u32 b, std::span<u8> data, tStatus2& status) = 0;
    virtual void writeDeviceBytes(u32 a, u32 b, std::span<const u8> data, tStatus2& status) = 0;
    virtual void sendCommand(u32 a, u32 b, u32 c, tStatus2& status) = 0;
    virtual void readBuffer(u32 a, u32 b, u32 c, std::span<u8> data, tStatus2& status) = 0;
};

}

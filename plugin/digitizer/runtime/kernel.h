#pragma once
// The lowest layer of a digitizer's runtime, and the only one that talks to the device. A kernel that does not support
// an operation leaves it as it is here: it does nothing, and its result is 0.

#include "framework/platform/fixed_time.h"
#include "framework/runtime/kernel.h"
#include "plugin/digitizer/runtime/fetch_request.h"
#include "plugin/settings/fields/digitizer/requests.h"

#include <atomic>

namespace nZVHSDR4QLR100 {

using iDevicePrimitive = nZVMRL100::iKernelSupervisor;

// The region of the device's memory that holds one record.
struct tRecordBufferSize {
    bool isKnown = false;
    u32 bytes = 0;
};

// Timeouts are in milliseconds. Results in arguments are written only by an operation that succeeds.
class iKernel {
  public:
    virtual ~iKernel() = default;

    // The secondary primitive may be null.
    virtual void setDevicePrimitives(iDevicePrimitive* /*primary*/, iDevicePrimitive* /*secondary*/, tStatus2&) {}
    virtual void clearDevicePrimitives() {}

    virtual void commit(tStatus2&) {}
    virtual void initiate(const tGroupedUSettings&, tStatus2&) {}
    virtual void stop(tStatus2&) {}
    virtual void uncommit(tStatus2&) {}
    virtual void sendSoftwareTrigger(u32 /*kind*/, tStatus2&) {}

    virtual void fetch(tFetchRequest&, const tGroupedUSettings&, u32 /*timeout*/, iConverter&, tStatus2&) {}
    // The device itself writes the raw samples of one record to the targets (tRecordsFetchRequest).
    virtual void fetchRecords(tFetchRequest&, const tGroupedUSettings&, u32 /*timeout*/, u32 /*parameter*/,
                              std::span<const std::span<u8>> /*targets*/, u32& /*result*/, tStatus2&) {}
    // The position at which the channel's next fetch continues. With `update`, a record other than the channel's last
    // one starts at 0.
    virtual u64 getFetchPosition(u32 /*channel*/, u64 /*record*/, bool /*update*/, tStatus2&) { return 0; }
    // These save and restore the positions of all channels, for a fetch that may have to be repeated as a whole.
    virtual void saveFetchPositions() {}
    virtual void restoreFetchPositions() {}
    virtual tRecordBufferSize getRecordBufferSize(tStatus2&) { return {}; }

    // The result is 1 when done, 0 while in progress, and -1 after an abnormal end.
    virtual void getAcquisitionStatus(i32& /*result*/, tStatus2&) {}
    virtual void getRecordsDone(const tGroupedUSettings&, u32& /*records*/, tStatus2&) {}
    virtual void getAvailableSamples(const tGroupedUSettings&, double& /*samples*/, tStatus2&) {}
    // The time from the record's trigger to the next sample.
    virtual void getRecordTimeOffset(u32 /*record*/, const tGroupedUSettings&, double& /*seconds*/, tStatus2&) {}
    virtual void getRecordInfo(u32 /*record*/, u32& /*info*/, tStatus2&) {}
    virtual tFixedTime getStartTimestamp() { return {}; }
    virtual double getStartOffset() { return 0; }

    // Selectors and values pass to the device as they are.
    virtual void readWriteU32(bool /*isWrite*/, u32 /*a*/, u32 /*b*/, u32& /*value*/, tStatus2&) {}
    virtual void readWriteU64(bool /*isWrite*/, u64& /*value*/, const std::array<u32, 6>& /*selectors*/, tStatus2&) {}
    virtual void readBytes(u32 /*a*/, u32 /*b*/, u32 /*c*/, std::span<u8>, tStatus2&) {}
    virtual void writeBytes(u32 /*a*/, u32 /*b*/, u32 /*c*/, std::span<const u8>, tStatus2&) {}
    virtual void sendCommand(tDeviceCommand, tStatus2&) {}
    virtual void readBuffer(tDeviceCommand, std::span<u8>, tStatus2&) {}
    virtual void getDeviceValue(u32& /*value*/, tStatus2&) {}

    // While the caller's flag is set, which any thread may do, fetches end early.
    void setAbortFlag(const std::atomic<bool>* flag) { abortFlag = flag; }
    void resetAbortFlag() { abortFlag = nullptr; }
    bool isAborted() const { return abortFlag && *abortFlag; }

  private:
    const std::atomic<bool>* abortFlag = nullptr;
};

}

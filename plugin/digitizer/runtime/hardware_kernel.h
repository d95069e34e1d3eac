#pragma once
// The kernel of a real digitizer: every operation is a request to the device's primitive. A secondary primitive, that
// of onboard signal processing, gets the software triggers too, and is asked for its errors around queries and fetches.

#include "plugin/digitizer/runtime/kernel.h"

#include <mutex>

namespace nZVHSDR4QLR100 {

// A request without a device primitive gives kDigitizerFault. One thread at a time may initiate, query and fetch;
// stopping, triggering and asking for the start time are possible beside it.
class tHardware final : public iKernel {
  public:
    void setDevicePrimitives(iDevicePrimitive* first, iDevicePrimitive* second, tStatus2& status) override;
    void clearDevicePrimitives() override { primary = secondary = nullptr; }

    void commit(tStatus2& status) override;
    void initiate(const tGroupedUSettings& settings, tStatus2& status) override;
    void stop(tStatus2& status) override;
    void uncommit(tStatus2& status) override;
    void sendSoftwareTrigger(u32 kind, tStatus2& status) override;

    // A fetch that fails delivers nothing, and the next one begins at the same sample.
    void fetch(tFetchRequest& request, const tGroupedUSettings& settings, u32 timeout, iConverter& converter,
               tStatus2& status) override;
    void fetchRecords(tFetchRequest& request, const tGroupedUSettings& settings, u32 timeout, u32 parameter,
                      std::span<const std::span<u8>> targets, u32& result, tStatus2& status) override;
    u64 getFetchPosition(u32 channel, u64 record, bool update, tStatus2& status) override;
    void saveFetchPositions() override { savedPositions = positions; }
    void restoreFetchPositions() override { positions = savedPositions; }
    tRecordBufferSize getRecordBufferSize(tStatus2& status) override;

    void getAcquisitionStatus(i32& result, tStatus2& status) override;
    void getRecordsDone(const tGroupedUSettings& settings, u32& records, tStatus2& status) override;
    void getAvailableSamples(const tGroupedUSettings& settings, double& samples, tStatus2& status) override;
    void getRecordTimeOffset(u32 record, const tGroupedUSettings& settings, double& seconds, tStatus2& status) override;
    void getRecordInfo(u32 record, u32& info, tStatus2& status) override;
    tFixedTime getStartTimestamp() override;
    double getStartOffset() override;

    void readWriteU32(bool isWrite, u32 a, u32 b, u32& value, tStatus2& status) override;
    void readWriteU64(bool isWrite, u64& value, const std::array<u32, 6>& selectors, tStatus2& status) override;
    void readBytes(u32 a, u32 b, u32 c, std::span<u8> data, tStatus2& status) override;
    void writeBytes(u32 a, u32 b, u32 c, std::span<const u8> data, tStatus2& status) override;
    void sendCommand(tDeviceCommand command, tStatus2& status) override;
    void readBuffer(tDeviceCommand what, std::span<u8> data, tStatus2& status) override;
    void getDeviceValue(u32& value, tStatus2& status) override;

  private:
    class tFetch; // defined in hardware_fetch.cpp
    using tBlock = tFixedSizeControlParameterBlock;

    // The two blocks of a request, which can be used again and again.
    template <class Request, class Reply> struct tExchange {
        Reply ask(iDevicePrimitive* receiver, u32 request, const Request& content, tStatus2& status) {
            in.rewind();
            out.rewind();
            writePacked(in, content, status);
            send(receiver, request, &in, &out, status);
            return readPacked<Reply>(out, status);
        }

        tBlock in{sizeof(Request)}, out{sizeof(Reply)};
    };

    struct tReadPosition {
        u64 record = 0, position = 0;
    };

    static void send(iDevicePrimitive* receiver, u32 request, tBlock* in, tBlock* out, tStatus2& status);
    template <class Reply, class Request>
    static Reply ask(iDevicePrimitive* receiver, u32 request, const Request& content, tStatus2& status) {
        return tExchange<Request, Reply>().ask(receiver, request, content, status);
    }
    void checkSecondary(tStatus2& status);
    tFetchStateBlock query(const tFetchStateBlock& question, tStatus2& status);
    tFetchStateBlock queryAcquisition(tStatus2& status);

    tReadPosition& getEntry(u32 channel);
    void storePosition(const tFetchRequest& request, u64 position);

    iDevicePrimitive *primary = nullptr, *secondary = nullptr;
    std::vector<tReadPosition> positions = std::vector<tReadPosition>(2); // by channel
    std::vector<tReadPosition> savedPositions;
    u64 lastRecordIndex = 0;                                     // of the last complete record, as last polled
    tExchange<tFetchDataRequest, tFetchDataReply> fetchExchange; // kept, so that a chunk needs no memory
    tExchange<u32, tTransferProgress> waitExchange;
    std::mutex startLock;
    tFixedTime startTimestamp;
    double startOffset = 0; // s
};

}

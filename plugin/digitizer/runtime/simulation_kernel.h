#pragma once
// The kernel of a device without hardware. It answers every fetch at once with ten periods a record: a sine on even
// channels and a square wave on odd ones, with noise, divided by the channel number plus 1.

#include "plugin/digitizer/runtime/kernel.h"
#include "plugin/support/cached_array.h"

#include <mutex>
#include <random>

namespace nZVHSDR4QLR100 {

class tSimulation final : public iKernel {
  public:
    void initiate(const tGroupedUSettings& settings, tStatus2& status) override;
    void fetch(tFetchRequest& request, const tGroupedUSettings& settings, u32 timeout, iConverter& converter,
               tStatus2& status) override;
    void saveFetchPositions() override { savedReadTimes = readTimes; }
    void restoreFetchPositions() override { readTimes = savedReadTimes; }

    void getAcquisitionStatus(i32& result, tStatus2& status) override;
    void getRecordsDone(const tGroupedUSettings& settings, u32& records, tStatus2& status) override;
    void getAvailableSamples(const tGroupedUSettings& settings, double& samples, tStatus2& status) override;
    // The offset is drawn at random for each record.
    void getRecordTimeOffset(u32 record, const tGroupedUSettings& settings, double& seconds, tStatus2& status) override;
    void getDeviceValue(u32& value, tStatus2& status) override;
    tFixedTime getStartTimestamp() override;

  private:
    static constexpr u32 kSeparateChannels = 16; // those above share one read time
    static constexpr u32 kNoRecord = 0xFFFFFFFF;

    double& readTimeOf(u32 channel) { return readTimes[std::min(channel, kSeparateChannels)]; }
    void restartReadTimes() { std::fill_n(readTimes.begin(), kSeparateChannels, 0.0); }
    double drawFraction();
    template <class T> void generate(const tFetchRequest& request, const tGroupedUSettings& settings, double firstTime,
                                     double period, tStatus2& status);

    std::minstd_rand random;
    u32 lastRecord = kNoRecord;
    double timeOffset = 0, triggerShift = 0;               // of that record
    std::array<double, kSeparateChannels + 1> readTimes{}; // of each channel's next sample, from the trigger
    std::array<double, kSeparateChannels + 1> savedReadTimes{};
    tCachedArray samples;
    std::mutex startLock; // an acquisition thread may initiate while the owner asks
    tFixedTime startTimestamp;
};

}

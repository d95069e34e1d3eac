#pragma once
// A way to acquire: it starts and stops the device through a kernel, decides what to fetch, and converts the samples.

#include "plugin/digitizer/runtime/fetch_strategies.h"

namespace nZVHSDR4QLR100 {

constexpr double kWithoutTimeout = -1;
constexpr u32 kAutoTriggerOn = 2;

// Timeouts are in seconds; 0 takes what is there. The type owns neither its kernel nor its strategy.
class iAcqType : public iConverter {
  public:
    virtual ~iAcqType() = default;

    virtual void setKernel(iKernel* kernel) = 0;
    virtual void setFetchStrategy(iFetchStrategy* strategy, tStatus2& status) = 0;

    virtual void commit(tStatus2& status) = 0;
    virtual void initiate(const tGroupedUSettings& settings, tStatus2& status) = 0;
    virtual void sendSoftwareTrigger(u32 kind, tStatus2& status) = 0;
    virtual void stop(tStatus2& status) = 0;
    // Stops, and gives up its resources because another type takes over.
    virtual void release(tStatus2& status) = 0;

    // Fetches the records that the settings name.
    virtual void fetch(const tWaveforms& waveforms, double timeout, const tGroupedUSettings& settings,
                       tStatus2& status) = 0;
    // Fetches them as raw samples, which the device writes itself; there is one result for each record.
    virtual void fetchRecords(const tWaveforms& waveforms, double timeout, const tGroupedUSettings& settings,
                              u32 parameter, std::span<u32> results, tStatus2& status) = 0;
    // Left-justifies fetched integers whose waveforms follow each other in `data`; the gains of the infos change to
    // match.
    virtual void leftJustify(std::span<const u32> channels, const tGroupedUSettings& settings, std::span<u8> data,
                             std::span<tWaveformInfo> infos, tStatus2& status) = 0;

    virtual void getRecordsDone(const tGroupedUSettings& settings, u32& records, tStatus2& status) = 0;
    virtual void getAvailableSamples(const tGroupedUSettings& settings, double& samples, tStatus2& status) = 0;
    // The result is 1 when done, 0 while running, and -1 after an abnormal end.
    virtual void isDone(i32& result, tStatus2& status) = 0;
};

}

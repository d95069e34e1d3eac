#pragma once
// Random-interleaved sampling builds one record with a finer time step from many records of a repetitive signal. Each
// is sorted into a bin by the time from its trigger to the next sample, and summed into every n-th element.

#include "plugin/digitizer/runtime/threaded_acquisition.h"
#include "plugin/support/cached_array.h"

namespace nZVHSDR4QLR100 {

class tRis final : public tThreadedAcq {
  public:
    ~tRis() { shutdown(); }

    void initiate(const tGroupedUSettings& settings, tStatus2& status) override;
    void stop(tStatus2& status) override;
    void release(tStatus2& status) override;

    // Waits for the pass and gives the averages. A record with bins that are not complete comes with warning
    // kAcquisitionIncomplete.
    void fetch(const tWaveforms& waveforms, double timeout, const tGroupedUSettings& settings,
               tStatus2& status) override;
    // Sample k of a record in bin b is added to element k * bins + b.
    void convert(tFetchRequest& request, const tGroupedUSettings& settings, u32 count, std::span<const u8> raw,
                 tStatus2& status) override;

    // Whether the automatic trigger has stood in for the signal's since the start.
    bool wasAutoTriggered() const { return isAutoTriggered; }

  private:
    void run(tStatus2& status) override;
    bool isComplete() const { return binsComplete >= hits.size(); }
    bool needsRecords(tStatus2& status) const { return mayGoOn(status) && !isComplete() && !thread.hasTimedOut(); }
    bool waitForRecord(u32 record, u32& recordsDone, tStatus2& status);
    void forceTrigger(tStatus2& status);
    void sortIn(u32 record, tStatus2& status);
    bool waitForPass(double timeout, tStatus2& status);
    void reportTimeout(tStatus2& status) const;

    // Only the pass uses these members while it runs; their sizes change only between passes.
    std::vector<tCachedArray> accumulators; // by channel; without elements for one that is not enabled
    std::vector<u32> hits;                  // by bin
    u32 binsComplete = 0, acceptedCount = 0;
    double timeSum = 0; // of the time of element 0, one term for each accepted record
    std::atomic<bool> isAutoTriggered = false;
};

}

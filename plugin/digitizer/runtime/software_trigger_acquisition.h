#pragma once
// An acquisition whose trigger the plug-in finds itself: a thread searches the samples of channel 0 as they come, and
// then triggers the device. The inner type fetches, from a position that counts from the sample that was found.

#include "plugin/digitizer/runtime/software_triggers.h"
#include "plugin/digitizer/runtime/threaded_acquisition.h"
#include "plugin/support/cached_array.h"

namespace nZVHSDR4QLR100 {

// The search converts its chunks as a plain acquisition does, whatever the inner type is.
class tSoftTrig final : public tThreadedAcq {
  public:
    explicit tSoftTrig(iAcqType& firstInner) : inner(&firstInner) {}
    ~tSoftTrig() { shutdown(); }
    void shutdown() override;

    // The inner type gets this one's kernel and strategy.
    void setInnerAcquisition(iAcqType& wanted, tStatus2& status);
    void setKernel(iKernel* device) override;
    void setFetchStrategy(iFetchStrategy* wanted, tStatus2& status) override {
        inner->setFetchStrategy(wanted, status);
    }

    void initiate(const tGroupedUSettings& settings, tStatus2& status) override;
    // Ends the search, and the device's acquisition.
    void stop(tStatus2& status) override;
    void release(tStatus2& status) override;

    // Raises kAcquisitionTimedOut when the trigger is not found before the timeout, or the search was stopped without
    // it.
    void fetch(const tWaveforms& waveforms, double timeout, const tGroupedUSettings& settings,
               tStatus2& status) override;

  private:
    void run(tStatus2& status) override;

    iAcqType* inner;
    // Only the pass uses these members while it runs.
    std::unique_ptr<iSoftTrigger> trigger;
    tCachedArray chunk;
    tStatus2 deviceStart;       // the result of initiating the device
    double searchStartTime = 0; // s; of the first sample that was searched
    bool isFound = false;
};

}

#pragma once
// What the acquisition types with a pass of their own share: the acquisition is done when the pass has ended, and what
// has failed in the pass is reported by the next query or fetch.

#include "plugin/digitizer/runtime/acquisition_thread.h"
#include "plugin/digitizer/runtime/normal_acquisition.h"

namespace nZVHSDR4QLR100 {

class tThreadedAcq : public tNormalAcq {
  public:
    // Ends the pass and its thread, before the device or the derived class is destroyed.
    virtual void shutdown() { thread.shutdown(); }

    // This is not supported, and raises kAttributeNotSupported.
    void fetchRecords(const tWaveforms& waveforms, double timeout, const tGroupedUSettings& settings, u32 parameter,
                      std::span<u32> results, tStatus2& status) override;
    void getRecordsDone(const tGroupedUSettings& settings, u32& records, tStatus2& status) override;
    void getAvailableSamples(const tGroupedUSettings& settings, double& samples, tStatus2& status) override;
    void isDone(i32& result, tStatus2& status) override;

  protected:
    virtual void run(tStatus2& status) = 0;
    // The owner asks this to learn whether the pass has ended. It also merges the status of the pass.
    bool hasEnded(tStatus2& status) const;
    // The pass asks this to learn whether to continue. It is false after an error, a stop, or an abort of the runtime,
    // which raises kAborted.
    bool mayGoOn(tStatus2& status) const;
    // The pass calls this to fetch the samples of one channel into the target, through this object's converter.
    tWaveformInfo fetchChannel(u32 channel, u32 record, std::span<u8> target, u32 timeout, tStatus2& status);

    tGroupedUSettings passSettings; // changed only while no pass runs
    tAcqThread thread{[this](tStatus2& status) { run(status); }};

  private:
    tFetchRequest channelRequest;
};

}

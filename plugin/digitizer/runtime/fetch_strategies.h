#pragma once
// How a fetch of some records and channels is cut into requests, which depends on how the device stores its samples.

#include "plugin/digitizer/runtime/kernel.h"

namespace nZVHSDR4QLR100 {

class iFetchStrategy {
  public:
    virtual ~iFetchStrategy() = default;
    // The waveforms have passed checkWaveforms. Each info that gets an entry starts with 0 samples.
    virtual std::vector<tFetchRequest> buildRequests(const tWaveforms& waveforms, const tGroupedUSettings& settings,
                                                     tStatus2& status) = 0;
};

// A transfer carries one channel.
class tDeinterleavedFetchStrategy final : public iFetchStrategy {
  public:
    explicit tDeinterleavedFetchStrategy(iKernel& device) : kernel(device) {}
    std::vector<tFetchRequest> buildRequests(const tWaveforms& waveforms, const tGroupedUSettings& settings,
                                             tStatus2& status) override;

  private:
    iKernel& kernel;
};

// A transfer carries frames of all enabled channels. Of an I/Q sample only the first component is served. A channel
// that is not in the frames gives kDigitizerFault.
class tInterleavedFetchStrategy final : public iFetchStrategy {
  public:
    explicit tInterleavedFetchStrategy(iKernel& device) : kernel(device) {}
    std::vector<tFetchRequest> buildRequests(const tWaveforms& waveforms, const tGroupedUSettings& settings,
                                             tStatus2& status) override;

  private:
    bool canMerge(u32 channel, const tGroupedFetchRecord& fetch, const tFetchRequest& request, tStatus2& status);

    iKernel& kernel;
};

}

#pragma once
// The plain acquisition: the device triggers and takes its records, and the caller's thread fetches them.

#include "plugin/digitizer/runtime/acquisition_type.h"

namespace nZVHSDR4QLR100 {

// Rounds up; no time at all is 0. Raises kValueNotAllowed for a time that 32 bits cannot hold.
u32 toMilliseconds(double timeout, tStatus2& status);

// Operations that need the device raise kDigitizerFault without a kernel.
class tNormalAcq : public iAcqType {
  public:
    void setKernel(iKernel* device) override { kernel = device; }
    void setFetchStrategy(iFetchStrategy* wanted, tStatus2& status) override;

    void commit(tStatus2& status) override;
    void initiate(const tGroupedUSettings& settings, tStatus2& status) override;
    void sendSoftwareTrigger(u32 kind, tStatus2& status) override;
    void stop(tStatus2& status) override;
    void release(tStatus2& status) override { stop(status); }

    void fetch(const tWaveforms& waveforms, double timeout, const tGroupedUSettings& settings,
               tStatus2& status) override;
    void fetchRecords(const tWaveforms& waveforms, double timeout, const tGroupedUSettings& settings, u32 parameter,
                      std::span<u32> results, tStatus2& status) override;
    void convert(tFetchRequest& request, const tGroupedUSettings& settings, u32 count, std::span<const u8> raw,
                 tStatus2& status) override;
    void leftJustify(std::span<const u32> channels, const tGroupedUSettings& settings, std::span<u8> data,
                     std::span<tWaveformInfo> infos, tStatus2& status) override;

    void getRecordsDone(const tGroupedUSettings& settings, u32& records, tStatus2& status) override;
    void getAvailableSamples(const tGroupedUSettings& settings, double& samples, tStatus2& status) override;
    void isDone(i32& result, tStatus2& status) override;

  protected:
    bool hasKernel(tStatus2& status) const;

    iKernel* kernel = nullptr;

  private:
    std::vector<tFetchRequest> buildRequests(const tWaveforms& waveforms, const tGroupedUSettings& settings,
                                             tDataType targetType, tStatus2& status);
    bool keepCompleteRecords(tFetchRequest& request, const tGroupedUSettings& settings, tStatus2& status);

    iFetchStrategy* strategy = nullptr;
};

}

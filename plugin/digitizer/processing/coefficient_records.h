#pragma once
// The records of the two coefficient files, as the words that the board takes.

#include "framework/devices/configuration_store.h"
#include "plugin/settings/fields/digitizer/osp_settings.h"
#include "plugin/support/attribute_indexed_file.h"

namespace nZVHSDE4QLR100 {

// After a failed read, a set has its default contents.
template <class Info> struct tCoefficientSet {
    Info info;
    std::vector<u32> words;
};
using tFilterCoefficientSet = tCoefficientSet<nZVHSDR4QLR100::tFilterCoefficientInfo>;
using tResamplerCoefficientSet = tCoefficientSet<nZVHSDR4QLR100::tResamplerCoefficientInfo>;

enum class tFirStage : u32 { first = 0, final = 1 };

// The files of one device. A record that is damaged, or shorter than its counts need, gives kDigitizerInternal.
class tCoefficientFiles {
  public:
    // Opens the file of the down-converters, which the device names; the resampler's is opened when it is first read.
    // Raises kOutOfRange without a device, and for a name that leads out of the driver's folder.
    void open(const IwqsObjectEZPtr& device, tStatus2& status);

    tFilterCoefficientSet readFilterRecord(tFirStage stage, u32 firstStageDecimation, u32 cicDecimation,
                                           tStatus2& status);
    tResamplerCoefficientSet readResamplerRecord(double ratio, tStatus2& status);
    // Returns 1 and the divisors of the record; an empty list after a failure.
    std::vector<i16> readDivisorTable(tStatus2& status);

  private:
    std::shared_ptr<nZVQLR100::nZVAIF100::iOpenedFile> ddcFile, resamplerFile;
    std::string resamplerPath;
};

}

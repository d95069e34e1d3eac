#pragma once
// The timing that a user has asked of an output task.

#include "framework/attributes/catalogue/common_values.h"

namespace nZVQLX100 {

struct tOutputTiming {
    tSampleTimingType type = tSampleTimingType::onDemand;
    tAcquisitionType acquisition = tAcquisitionType::continuous;
    u64 samples = 0, transferBlock = 0; // of each channel
    u32 isSimultaneous = 0;             // on demand, all channels change at once

    bool hasSampleClock() const { return type == tSampleTimingType::sampleClock; }
    bool isHardwareTimed() const { return hasSampleClock() || isSimultaneous; }
    bool isContinuous() const { return acquisition == tAcquisitionType::continuous; }
    bool isFinite() const { return acquisition == tAcquisitionType::finite; }
    bool isSinglePoint() const { return acquisition == tAcquisitionType::singlePoint; }
};

}

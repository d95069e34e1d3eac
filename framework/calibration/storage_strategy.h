#pragma once
// Turns what a calibration procedure has measured into one constant, and stages it. Contexts name it by class.

#include "framework/calibration/calibration_storage.h"
#include "framework/calibration/data_map.h"
#include "framework/runtime/driver_proxy.h"

namespace nZVCAL110 {

class iCalibrationStorageStrategy : public nZVORB100::tInterface<iCalibrationStorageStrategy, nZVORB100::tObject> {
  public:
    virtual void initialize(const tDriverProxy& device, tStatus2& status) = 0;
    // Raises kNoCollectedData when nothing was measured for the context.
    virtual void store(const tCalibrationContext& context, const tCalibrationDataMap& data,
                       iCalibrationStorage& storage, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVCAL110::iCalibrationStorageStrategy);

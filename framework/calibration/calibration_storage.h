#pragma once
// Where a device keeps what its calibration found out.

#include "framework/broker/object.h"
#include "framework/status/status.h"

namespace nZVCAL110 {

class iCalibrationStorage : public nZVORB100::tInterface<iCalibrationStorage, nZVORB100::tObject> {
  public:
    virtual void open(tStatus2& status) = 0;
    virtual void close(tStatus2& status) = 0;

    // Which calibration the constants and items belong to: 14693 the device's own, 14694 the external one.
    virtual void setCalibrationArea(u32 area, tStatus2& status) = 0;
    virtual u32 getCalibrationArea(tStatus2& status) = 0;

    virtual void beginReadAccess(tStatus2& status) = 0;
    virtual void beginWriteAccess(tStatus2& status) = 0;
    virtual void endAccess(tStatus2& status) = 0;

    // Until then nothing is changed; what is not committed is dropped at the end.
    virtual void commitStagedWrites(tStatus2& status) = 0;
    virtual void copyExternalToSelfArea(tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVCAL110::iCalibrationStorage);

#pragma once
// Where a device keeps what its calibration found out.

#include "framework/broker/object.h"
#include "framework/status/status.h"

namespace nZVAVL100 {
class iValue;
}
namespace nZVCAL100 {
class tCalibrationContext;
}

namespace nZVCAL110 {

class iCalibrationStorage : public nZVORB100::tInterface<iCalibrationStorage, nZVORB100::tObject> {
  public:
    virtual void open(tStatus2& status) = 0;
    virtual void close(tStatus2& status) = 0;

    // Which calibration the constants and items belong to: 14693 the device's own, 14694 the external one.
    virtual void setCalibrationArea(u32 area, tStatus2& status) = 0;
    virtual u32 getCalibrationArea(tStatus2& status) = 0;
    // No storage of the plug-in answers this query: -50150.
    virtual u32 queryUnsupported(tStatus2& status) = 0;

    virtual void beginReadAccess(tStatus2& status) = 0;
    virtual void beginWriteAccess(tStatus2& status) = 0;
    virtual void endAccess(tStatus2& status) = 0;

    // Until then nothing is changed; what is not committed is dropped at the end.
    virtual void commitStagedWrites(tStatus2& status) = 0;
    // Drops what is staged.
    virtual void sendRequest270(tStatus2& status) = 0;
    virtual void copyExternalToSelfArea(tStatus2& status) = 0;

    // The constant that a context describes: written at once or staged, read as committed or with what is staged.
    // -50003 from a storage that does not find constants this way.
    using tContext = nZVCAL100::tCalibrationContext;
    virtual void writeValue(const tContext& context, const nZVAVL100::iValue& value, tStatus2& status) = 0;
    virtual void stageValue(const tContext& context, const nZVAVL100::iValue& value, tStatus2& status) = 0;
    virtual void readValue(const tContext& context, nZVAVL100::iValue& value, tStatus2& status) = 0;
    virtual void readStagedValue(const tContext& context, nZVAVL100::iValue& value, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVCAL110::iCalibrationStorage);

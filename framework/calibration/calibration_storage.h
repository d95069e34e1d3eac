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

    // Selects the calibration that constants and items belong to: kSelfCalibration or kExternalCalibration.
    virtual void setCalibrationArea(u32 area, tStatus2& status) = 0;
    virtual u32 getCalibrationArea(tStatus2& status) = 0;
    // No storage of the plug-in answers this query: kUndefined.
    virtual u32 queryUnsupported(tStatus2& status) = 0;

    virtual void beginReadAccess(tStatus2& status) = 0;
    virtual void beginWriteAccess(tStatus2& status) = 0;
    virtual void endAccess(tStatus2& status) = 0;

    // Staged writes change nothing until they are committed; those that are never committed are dropped.
    virtual void commitStagedWrites(tStatus2& status) = 0;
    // Drops what is staged.
    virtual void sendRequest270(tStatus2& status) = 0;
    virtual void copyExternalToSelfArea(tStatus2& status) = 0;

    // These access the constant that a context describes. It is written at once or staged, and read as committed or
    // with the staged writes. A storage that does not find constants by context raises kOutOfRange.
    using tContext = nZVCAL100::tCalibrationContext;
    virtual void writeValue(const tContext& context, const nZVAVL100::iValue& value, tStatus2& status) = 0;
    virtual void stageValue(const tContext& context, const nZVAVL100::iValue& value, tStatus2& status) = 0;
    virtual void readValue(const tContext& context, nZVAVL100::iValue& value, tStatus2& status) = 0;
    virtual void readStagedValue(const tContext& context, nZVAVL100::iValue& value, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVCAL110::iCalibrationStorage);

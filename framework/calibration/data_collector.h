#pragma once
// Takes the measurements of an external calibration, step by step. A calibration manager gives it out.

#include "framework/calibration/calibration_context.h"
#include "framework/calibration/calibration_manager.h"

namespace nZVCAL110 {

class iCalibrationDataCollector : public nZVORB100::tInterface<iCalibrationDataCollector, nZVORB100::tObject> {
  public:
    // This is not called `initialize`, because a manager, which has that function, may be its own collector.
    virtual void initializeCollector(const tDriverProxy& device, tStatus2& status) = 0;
    virtual nZVORB100::tObject* queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) = 0;

    // Sets the context that the next steps work in.
    virtual void setContext(const tCalibrationContext& context, tStatus2& status) = 0;
    virtual void getContext(tCalibrationContext& context, tStatus2& status) = 0;
    // Performs one step, such as an adjustment against the reference that the context names. What a technician states
    // again replaces what he stated before.
    virtual void acquire(const tCalibrationContext& context, tStatus2& status) = 0;

    virtual void clearCollectedData(tStatus2& status) = 0;
    virtual void addDateAndTemperature(u32 area, tStatus2& status) = 0;
    virtual void store(u32 area, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVCAL110::iCalibrationDataCollector);

namespace nZVCAL110 {

inline constexpr std::string_view kDataCollectorClass = "nZVCAL110::iCalibrationDataCollector";

// Null when the manager has none.
inline iCalibrationDataCollector* findDataCollector(iCalibrationManager& manager, tStatus2& status) {
    return castTo<iCalibrationDataCollector>(
        manager.queryInterface(nZVORB100::findClass(kDataCollectorClass, status), status));
}

}

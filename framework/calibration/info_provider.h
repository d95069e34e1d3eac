#pragma once
// Lists what a calibration procedure measures and what it stores. It is an interface of the driver client.

#include "framework/calibration/calibration_context.h"

namespace nZVCAL110 {

using tContexts = std::vector<tCalibrationContext>;

class iCalibrationInfoProvider : public nZVORB100::tInterface<iCalibrationInfoProvider, nZVORB100::tObject> {
  public:
    virtual void initialize(u32 productID, tStatus2& status) = 0;
    // An attribute of the device, such as kDataCollectorClassName; raises kOutOfRange for one that is not known.
    virtual void getValue(const tCalibrationContext& context, u32 id, iValue& value, tStatus2& status) = 0;

    // The measurements of a set-up, in their order. Each context also holds the set-up's attributes, except those that
    // it replaces.
    virtual tContexts getAcquisitionContexts(const tCalibrationContext& setUp, tStatus2& status) = 0;
    // Returns one context for each constant of the area.
    virtual tContexts getStorageContexts(u32 area, tStatus2& status) = 0;
    // The context that is related in this way (nRelatedContext); empty when there is none.
    virtual tCalibrationContext getCalDataContext(const tCalibrationContext& context, u32 relation,
                                                  tStatus2& status) = 0;
};

inline constexpr std::string_view kInfoProviderClass = "nZVCAL110::iCalibrationInfoProvider";

}

DECLARE_IDENTITY(nZVCAL110::iCalibrationInfoProvider);

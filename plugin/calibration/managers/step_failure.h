#pragma once
// The steps of a calibration report kUnexpectedCalibrationData in a self-calibration and in an external adjustment
// alike.

#include "framework/status/catalogue/devices.h"
#include "framework/status/status.h"

namespace nZVQLR100 {

// Replaces kUnexpectedCalibrationData by the code of the calibration at hand and keeps its report; any other code
// stays.
inline void replaceStepFailure(i32 code, tStatus2& status,
                               std::source_location where = std::source_location::current()) {
    if (status.getCode() != kUnexpectedCalibrationData) return;
    const tStatus2 failure = status;
    status.clear();
    raise(status, code, where);
    if (failure.getDescription()) status.setDescription(*failure.getDescription());
}

}

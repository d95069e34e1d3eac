#pragma once
// The steps of a calibration report -200157 in a self-calibration and in an external adjustment alike.

#include "framework/status/catalogue/devices.h"
#include "framework/status/status.h"

namespace nZVQLR100 {

// Replaces that code by the one of the calibration, and keeps its report; any other stays.
inline void replaceStepFailure(i32 code, tStatus2& status,
                               std::source_location where = std::source_location::current()) {
    if (status.getCode() != kUnexpectedCalibrationData) return;
    const tStatus2 failure = status;
    status.clear();
    raise(status, code, where);
    if (failure.getDescription()) status.setDescription(*failure.getDescription());
}

}

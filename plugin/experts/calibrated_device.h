#pragma once
// What every retriever of calibration constants asks of its device first.

#include "framework/devices/configuration_store.h"
#include "framework/status/catalogue/devices.h"

namespace nZVQLX100 {

// Raises kDeviceNotPresent for a device that is not present; what its bring-up found wrong with the constants is passed
// on. Returns whether the device is without hardware, and so has no constants.
inline bool checkCalibratedDevice(const IwqsObjectEZPtr& device, tStatus2& status) {
    if (device.getU32Property(tDeviceProperty::kIsPresent, status) == 0) raise(status, kDeviceNotPresent);
    const u32 outcome = device.getU32Property(tDeviceProperty::kCalibrationStatus, status);
    if (outcome != 0) raise(status, static_cast<i32>(outcome));
    return device.getU32Property(tDeviceProperty::kIsWithoutHardware, status) != 0;
}

}

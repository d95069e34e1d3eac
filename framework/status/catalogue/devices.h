// The status codes of devices and their calibration.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kIdentityMismatch,           -200020, "The board's identity does not match its product ID");
STATUS_CODE(kDeviceNotPresent,           -200324, "The device is not present");
STATUS_CODE(kCalibrationNotSupported,    -200445, "The device cannot be calibrated");
STATUS_CODE(kUnexpectedCalibrationData,  -200157, "A measurement of the calibration is clipped, flat or out of bounds, or the stored constants are not what the driver expects");
STATUS_CODE(kRangeNotCalibrated,         -201054, "This range is not calibrated");
STATUS_CODE(kUnexpectedPolynomialDegree, 200016,  "The device was not calibrated the way that the driver expects; its constants are taken as they are");
STATUS_CODE(kInputConstantReplaced,      200041,  "A calibration constant is outside its limits; the nominal value is used");
STATUS_CODE(kConstantReplaced,           200042,  "A stored calibration constant does not fit the channel; values may be inexact");
// clang-format on

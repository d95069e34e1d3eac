// The status codes of the acquisitions that a calibration makes.
#pragma once
#include "framework/status/code.h"
// clang-format off
STATUS_CODE(kNoRuntime,              -223748, "The runtime of the calibration does not exist");
STATUS_CODE(kStreamReadFailed,       -200361, "The read of a stream failed");
STATUS_CODE(kCalibrationOverflow,    -201188, "Samples of the calibration were lost");
STATUS_CODE(kCalibrationBusTooSlow,  -201189, "Samples of the calibration were lost: the device is not on a high-speed USB port");
STATUS_CODE(kStreamReadWarning,      200010,  "The read of a stream ended with a warning");
// clang-format on

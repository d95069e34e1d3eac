// The status codes of the acquisitions that a calibration makes.
#pragma once
#include "framework/status/code.h"
// clang-format off
STATUS_CODE(kNoRuntime,              -223748, "The runtime of the calibration does not exist");
STATUS_CODE(kOnboardMemoryOverflow,  -200361, "The onboard memory overflowed: samples were not transferred in time");
STATUS_CODE(kCalibrationOverflow,    -201188, "Samples of the calibration were lost: the computer did not take them in time");
STATUS_CODE(kCalibrationBusTooSlow,  -201189, "Samples of the calibration were lost: the device is not on a high-speed USB port");
STATUS_CODE(kStoppedBeforeDone,      200010,  "The acquisition may have been stopped before all samples were taken");
// clang-format on

#include "framework/broker/registered.h"
#include "framework/calibration/calibration_storage.h"

DEFINE_IDENTITY(nZVCAL110::iCalibrationStorage);

REGISTER_CLASS(nZVCAL110, iCalibrationStorage);

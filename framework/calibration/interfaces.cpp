#include "framework/broker/registered.h"
#include "framework/calibration/calibration_manager.h"
#include "framework/calibration/calibration_storage.h"

DEFINE_IDENTITY(nZVCAL110::iCalibrationManager);
DEFINE_IDENTITY(nZVCAL110::iCalibrationStorage);
DEFINE_IDENTITY(nZVCAL100::iCalibrationManagerBroker);

REGISTER_CLASS(nZVCAL110, iCalibrationManager);
REGISTER_CLASS(nZVCAL110, iCalibrationStorage);
REGISTER_CLASS(nZVCAL100, iCalibrationManagerBroker);

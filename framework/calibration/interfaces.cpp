// The identities of the calibration interfaces.

#include "framework/broker/registered.h"
#include "framework/calibration/calibration_manager.h"
#include "framework/calibration/calibration_storage.h"
#include "framework/calibration/data_collector.h"
#include "framework/calibration/data_supplier.h"
#include "framework/calibration/info_provider.h"
#include "framework/calibration/storage_strategy.h"

// The namespace is part of an identity: iCalibrationManager appears under both nZVCAL100 and
// nZVCAL110, and these are two separate interfaces. The line for iCalibrationStorageStrategy is
// the definition that belongs to the DECLARE_IDENTITY in storage_strategy.h.
DEFINE_IDENTITY(nZVCAL100::iCalibrationManager);
DEFINE_IDENTITY(nZVCAL100::iCalibrationTemperature);
DEFINE_IDENTITY(nZVCAL110::iCalibrationDataCollector);
DEFINE_IDENTITY(nZVCAL110::iCalibrationManager);
DEFINE_IDENTITY(nZVCAL110::iCalibrationStorage);
DEFINE_IDENTITY(nZVCAL110::iCalibrationInfoProvider);
DEFINE_IDENTITY(nZVCAL110::iCalibrationDataSupplier);
DEFINE_IDENTITY(nZVCAL110::iCalibrationDataProcessor);
DEFINE_IDENTITY(nZVCAL110::iCalibrationStorageStrategy);
DEFINE_IDENTITY(nZVCAL100::iCalibrationManagerBroker);

// Registration takes the namespace and the class as two arguments. This list is shorter than the
// one above: iCalibrationDataSupplier, iCalibrationDataProcessor and iCalibrationStorageStrategy
// have an identity but no entry here.
REGISTER_CLASS(nZVCAL100, iCalibrationManager);
REGISTER_CLASS(nZVCAL100, iCalibrationTemperature);
REGISTER_CLASS(nZVCAL110, iCalibrationDataCollector);
REGISTER_CLASS(nZVCAL110, iCalibrationManager);
REGISTER_CLASS(nZVCAL110, iCalibrationStorage);
REGISTER_CLASS(nZVCAL110, iCalibrationInfoProvider);
REGISTER_CLASS(nZVCAL100, iCalibrationManagerBroker);

#pragma once
// What the settings of the machine say about the driver.

#include "framework/status/status.h"

#include <optional>
#include <string>

// Where the driver's files are, with a separator at its end. Raises kCannotOpen when it is not set.
std::u16string getDriverInstallPath(tStatus2& status);

// The password is a secret and never gets into a log. A setting that is not set, or is empty, gives kCannotOpen.
std::u16string getDefaultCalibrationPassword(tStatus2& status);
// Who made a board, as its EEPROM says.
std::u16string getMakerTag(tStatus2& status);
std::u16string getShortMakerTag(tStatus2& status); // on old boards

// What the EEPROM of a new digitizer holds: a secret, and the USB vendor ID of its maker. A missing setting raises
// kCannotOpen.
std::u16string getDefaultFactoryPassword(tStatus2& status);
u16 getVendorID(tStatus2& status);

// The module to which a digitizer's calibration reports its records; most machines have none.
std::optional<std::u16string> findCalibrationLoggerFile(tStatus2& status);

#pragma once
// The file in which a calibration manager leaves its text log.

#include "framework/runtime/driver_proxy.h"

namespace nZVHSDC4QLR100 {

// Whether the environment variable zvhsdc_LOG_CALIBRATION holds a number other than 0.
bool isCalibrationLogWanted();

// Appends the text to a file in the temporary folder, named after the device and the local time. A file that cannot be
// opened is skipped.
void appendToLogFile(const tDriverProxy& device, std::u16string_view deviceName, const std::string& text);

}

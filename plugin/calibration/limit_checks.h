#pragma once
// Checks the constants of a calibration against the acceptance limits. Both ends of a limit are excluded. All checks
// are false on an error, and for a range that the board has no limits for.

#include "plugin/boards/device_descriptor.h"

namespace nZVQLR100 {

enum class tRangeConstant { offset, gain };

// Raises kNullPointer for a board without calibration.
bool checkAIGainOffset(double value, const tSIRange& range, tRangeConstant which, const tDeviceDescriptor& board,
                       tStatus2& status);
bool checkAOGainOffset(double value, u32 calibrationRange, tRangeConstant which, const tDeviceDescriptor& board,
                       tStatus2& status);

// checkAOClipping tells whether the codes for both ends of an output's range exist. Raises kUnexpectedCalibrationData
// for an unknown range or polarity.
constexpr u32 kUnipolarOutput = 0, kBipolarOutput = 1;
bool checkAOClipping(double gain, double offset, u32 calibrationRange, u32 polarity, const tDeviceDescriptor& board,
                     tStatus2& status);

// The upper end of an output's range, in volts or amperes.
double getOutputFullScale(u32 calibrationRange, const tDeviceDescriptor& board, tStatus2& status);

// How errors name a range: "k200mV_200mV", "k0_20V".
std::string rangeLabel(const tSIRange& range);

}

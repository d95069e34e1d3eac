// The status codes of calibration sessions, of the calibration itself and of what it stores.
#pragma once
#include "framework/status/code.h"
// clang-format off
STATUS_CODE(kNoEEPROM,                   -200152, "The device has no EEPROM that can be accessed this way, or its factory data are damaged");
STATUS_CODE(kPasswordTooLong,            -200109, "The new calibration password is too long");
STATUS_CODE(kWrongPassword,              -200110, "The calibration password is wrong");
STATUS_CODE(kWrongSessionToken,          -200112, "No calibration session is open under this token");
STATUS_CODE(kSessionAlreadyOpen,         -224628, "A calibration session of the device is open already");
STATUS_CODE(kReferenceOutOfRange,        -200153, "The external reference is outside the allowed range");
STATUS_CODE(kNoTemperature,              -200338, "The temperature of the board cannot be measured");
STATUS_CODE(kNoSelfCalibrationDate,      -200541, "The device has no date of a self-calibration");
STATUS_CODE(kNoSelfCalibrationTemperature, -200542, "The device has no temperature of a self-calibration");
STATUS_CODE(kNoExternalCalibrationDate,  -200543, "The device has no date of an external calibration");
STATUS_CODE(kNoExternalCalibrationTemperature, -200544, "The device has no temperature of an external calibration");
STATUS_CODE(kSelfCalibrationFailed,      -200545, "The self-calibration failed");
STATUS_CODE(kExternalCalibrationFailed,  -200546, "The external calibration failed");
STATUS_CODE(kWrongSampleCount,           -200697, "An acquisition returned another number of samples than requested");
STATUS_CODE(kInputConstantOutOfLimits,   -201294, "The calibration found a constant of the analog input that is outside its limits");
STATUS_CODE(kOutputConstantOutOfLimits,  -201295, "The calibration found a constant of an analog output that is outside its limits");
STATUS_CODE(kRuntimeNotCommitted,        -88708,  "The runtime could not apply or commit its settings");
STATUS_CODE(kInformationTextCutOff,      200013,  "The information text is longer than the device keeps, and was cut off");
// clang-format on

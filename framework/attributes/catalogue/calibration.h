// The attributes by which a calibration context describes a step or a constant.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ATTRIBUTE(kCalibrationReference, 8960,  double, "value of the reference that is applied");
ATTRIBUTE(kCalibrationKind,      8962,  u32,    "kind of calibration step");
ATTRIBUTE(kCoefficientKind,      10717, u32,    "whether a constant is a gain or an offset");
ATTRIBUTE(kCalibrationItem,      10757, u32,    "what is calibrated");
ATTRIBUTE(kInformationItem,      10719, u32,    "which of the device's texts is meant");

// A context that holds one of these, with or without a value, names an item of the EEPROM's header. Dates are in seconds
// since 1904, temperatures in degrees Celsius.
ATTRIBUTE(kSelfCalibrationDate,            6242,  u64,    "date of the last self-calibration");
ATTRIBUTE(kSelfCalibrationTemperature,     6244,  double, "temperature at the last self-calibration");
ATTRIBUTE(kExternalCalibrationDate,        6245,  u64,    "date of the last external calibration");
ATTRIBUTE(kExternalCalibrationTemperature, 6247,  double, "temperature at the last external calibration");
ATTRIBUTE(kOnboardReferenceVoltage,        10718, double, "voltage of the board's own reference");
ATTRIBUTE(kOption12374,                    12374, u32,    "selects a further header item");
// clang-format on

}

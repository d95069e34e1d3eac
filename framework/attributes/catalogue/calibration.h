// The attributes by which a calibration context describes a step or a constant.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ATTRIBUTE(kCalibrationReference, 8960,  double, "value of the reference that is applied");
ATTRIBUTE(kCalibrationKind,      8962,  u32,    "kind of calibration step");
ATTRIBUTE(kCoefficientKind,      10717, u32,    "whether a constant is a gain or an offset");
ATTRIBUTE(kCalibrationItem,      10757, u32,    "what is calibrated");
// clang-format on

}

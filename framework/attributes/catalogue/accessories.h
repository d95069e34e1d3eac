// The attributes that an accessory with a cold-junction sensor adds to those of sensors.h.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tCoefficientMode, none = 15952, lists = 10450);

ATTRIBUTE(kAccessoryCoefficientMode,    12218, tCoefficientMode, "accessory: whether it has scaling coefficients");
ATTRIBUTE(kAccessoryFirstCoefficients,  12220, tNumbers,         "accessory: first list of scaling coefficients");
ATTRIBUTE(kAccessorySecondCoefficients, 12219, tNumbers,         "accessory: second list of scaling coefficients");
// clang-format on

}

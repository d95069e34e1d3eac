// The attributes of a task that reads a digitizer's temperature.
#pragma once

#include "framework/attributes/attribute_id.h"

// clang-format off
ATTRIBUTE(kTemperatureSensor, 6588, u32, "which of the digitizer's temperature sensors is read");
// clang-format on

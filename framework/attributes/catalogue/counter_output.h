// The attributes of the frequency output.
#pragma once

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/catalogue/common_values.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tFrequencyUnits, hertz = 10373);

ATTRIBUTE(kCounterOutputType,   6325,  i32,             "what the counter puts out");
ATTRIBUTE(kPulseTerminal,       6369,  tText,           "output terminal");
ATTRIBUTE(kPulseIdleLevel,      4464,  tLevel,          "level while idle");
ATTRIBUTE(kPulseFrequency,      4472,  double,          "frequency, in Hz");
ATTRIBUTE(kPulseFrequencyUnits, 6357,  tFrequencyUnits, "unit of the frequency");
ATTRIBUTE(kPulseDutyCycle,      4470,  double,          "duty cycle");
ATTRIBUTE(kPulseInitialDelay,   665,   double,          "delay before the first pulse, in seconds");
// clang-format on

}

// The attributes of the frequency output.
#pragma once

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/catalogue/common_values.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tFrequencyUnits, hertz = 10373);

// A plain integer and not an enumeration, so its values have no names here and the compiler
// accepts any i32.
ATTRIBUTE(kCounterOutputType,   6325,  i32,             "what the counter puts out");
ATTRIBUTE(kPulseTerminal,       6369,  tText,           "output terminal");
// As a tLevel, low is the number 10214 and not 0.
ATTRIBUTE(kOption4464,          4464,  tLevel,          "of the frequency output; always low");
ATTRIBUTE(kPulseFrequency,      4472,  double,          "frequency, in Hz");
ATTRIBUTE(kPulseFrequencyUnits, 6357,  tFrequencyUnits, "unit of the frequency");
// A double holds 0.5 exactly, so comparing with it involves no rounding.
ATTRIBUTE(kOption4470,          4470,  double,          "of the frequency output; always 0.5");
ATTRIBUTE(kOption665,           665,   double,          "of the frequency output; always 0");
// clang-format on

}

// The attributes of a digitizer's channels, beyond those of other analog inputs.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ATTRIBUTE(kAttenuation,            6145,  double, "attenuation in front of the input");
// Held as a double in ohms, so 1 megohm is 1000000.0 and not 1.
ATTRIBUTE(kInputImpedance,         98,    double, "input impedance, in ohms");
ATTRIBUTE(kOffsetDacCode,          6509,  u32,    "code of the offset DAC");
ATTRIBUTE(kTrimCap1Code,           6511,  u32,    "code of the first trim capacitor");
// The two capacitors have codes of their own, and their numbers, 6511 and 6655, are not adjacent.
ATTRIBUTE(kTrimCap2Code,           6655,  u32,    "code of the second trim capacitor");
ATTRIBUTE(kChannelEnabled,         6482,  u32,    "whether the channel is acquired");
ATTRIBUTE(kChannelName,            6491,  tText,  "name of the channel in its task");
ATTRIBUTE(kMaximumInputLevel,      6544,  double, "highest input level, in volts");
// A limit of its own for 50 ohms, so a check of the input level has to take kInputImpedance into
// account.
ATTRIBUTE(kMaximumInputLevel50Ohm, 6545,  double, "highest input level at 50 ohms, in volts");
ATTRIBUTE(kTisEnable,              6639,  u32,    "TIS: on or off");
// Concerns a fetch, while kChannelEnabled concerns the acquisition; the two flags are separate.
ATTRIBUTE(kChannelFetchRequest,    6623,  u32,    "fetch: whether the channel is asked for");
// Has to be nonzero, since a division by 0 yields no finite value.
ATTRIBUTE(kScalingDivisor,         4609,  double, "scaling: divisor");
// Added and not subtracted, so a negative number lowers the result.
ATTRIBUTE(kScalingOffset,          4610,  double, "scaling: offset that is added");
ATTRIBUTE(kBandwidthSwitch,        6658,  u32,    "whether the alternate bandwidth is used");
// clang-format on

}

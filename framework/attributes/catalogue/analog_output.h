// The attributes of analog-output channels.
#pragma once

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/catalogue/common_values.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tUsageTypeAO, voltage = 10322, current = 10134, functionGenerator = 14750);
// Amperes is the sole enumerator, so a current can be given in no other unit here; tVoltageUnits
// in common_values.h does the same for volts.
ENUMERATION(tCurrentUnits, amperes = 10342);

// Voltage and current outputs have separate unit attributes, 4484 and 4361, so which of them
// applies follows from this type.
ATTRIBUTE(kOutputType,                  4360,  tUsageTypeAO,           "what is generated");
ATTRIBUTE(kOutputTerminalConfiguration, 6286,  tTerminalConfiguration, "terminal configuration");
// The numbers run against the order of the names: the minimum is 4487 and the maximum 4486. Keep
// this in mind when matching raw numbers, since both are doubles and a swap would still compile.
ATTRIBUTE(kOutputMinimum,               4487,  double,                 "lowest value to generate, in the channel's unit");
ATTRIBUTE(kOutputMaximum,               4486,  double,                 "highest value to generate, in the channel's unit");
ATTRIBUTE(kOutputVoltageUnits,          4484,  tVoltageUnits,          "unit of voltages");
ATTRIBUTE(kOutputCurrentUnits,          4361,  tCurrentUnits,          "unit of currents");
ATTRIBUTE(kOutputScaleName,             4488,  tText,                  "name of the channel's custom scale");
// Unlike kOutputMinimum and kOutputMaximum, the range is in volts or amperes and not in the
// channel's unit. With a custom scale of 2 units per volt, a range limit of 10 V corresponds to 20
// in the channel's unit.
ATTRIBUTE(kOutputRangeLow,              6189,  double,                 "output range: lower limit, in volts or amperes");
ATTRIBUTE(kOutputRangeHigh,             6190,  double,                 "output range: upper limit, in volts or amperes");
ATTRIBUTE(kOutputResolution,            6188,  double,                 "resolution");
ATTRIBUTE(kOutputResolutionUnits,       6187,  tResolutionType,        "unit of the resolution");
ATTRIBUTE(kReglitch,                    307,   u32,                    "glitches: whether they are evened out");
// The code is the constant term plus the gain times the value: with a constant of 100 and a gain
// of 3000, the value 2 becomes 6100.
ATTRIBUTE(kOutputCoefficients,          6449,  tNumbers,               "from values to codes: constant term and gain");

// reference and offset of the converter
ATTRIBUTE(kOutputReferenceSource,       306,   tSourceSelection,       "reference: internal or external");
// In volts even when the channel generates a current, so it is not in the channel's unit.
ATTRIBUTE(kOutputReferenceValue,        6194,  double,                 "reference: value, in volts");
ATTRIBUTE(kOutputReferenceTerminal,     8786,  tText,                  "reference: terminal of the external one");
// This tells what is permitted, while kOutputReferenceIsGround tells what is the case; both are
// u32, so the compiler does not notice a mix-up.
ATTRIBUTE(kOutputReferenceMayBeGround,  6192,  u32,                    "reference: whether it may be ground");
ATTRIBUTE(kOutputReferenceIsGround,     304,   u32,                    "reference: whether it is ground");
ATTRIBUTE(kOutputOffsetSource,          8787,  tSourceSelection,       "offset: internal or external");
// The value is 8789 and the terminal 8788, so the numbers do not follow the order of declaration.
ATTRIBUTE(kOutputOffsetValue,           8789,  double,                 "offset: value, in volts");
ATTRIBUTE(kOutputOffsetTerminal,        8788,  tText,                  "offset: terminal of the external one");

// the task
ATTRIBUTE(kOutputChannelCount,          8577,  u32,                    "number of channels; only named in reports");
// The flag and the list that follows belong together: the flag tells that the condition was
// reported, the list names where.
ATTRIBUTE(kOutputConditionA,            10730, u32,                    "first condition of the DACs: whether a channel reports it");
ATTRIBUTE(kOutputConditionAChannels,    10731, tTexts,                 "first condition of the DACs: the channels that reported it");
ATTRIBUTE(kOutputConditionB,            10732, u32,                    "second condition of the DACs: whether a channel reports it");
ATTRIBUTE(kOutputConditionBChannels,    10733, tTexts,                 "second condition of the DACs: the channels that reported it");
// clang-format on

}

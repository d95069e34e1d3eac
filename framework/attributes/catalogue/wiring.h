// The attributes that tell where to connect the wires of an analog-input channel.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ATTRIBUTE(kWiringConnector,          8853,  tText, "wiring: connector");
ATTRIBUTE(kWiringPositiveInput,      8654,  tText, "wiring: pin of the positive input");
ATTRIBUTE(kWiringNegativeInput,      8655,  tText, "wiring: pin of the negative input");
ATTRIBUTE(kWiringPositiveVoltage,    8659,  tText, "wiring: pin of the positive excitation voltage");
ATTRIBUTE(kWiringNegativeVoltage,    8660,  tText, "wiring: pin of the negative excitation voltage");
ATTRIBUTE(kWiringPositiveCurrent,    8657,  tText, "wiring: pin of the positive excitation current");
ATTRIBUTE(kWiringNegativeCurrent,    8658,  tText, "wiring: pin of the negative excitation current");
ATTRIBUTE(kWiringPositiveExcitation, 10676, tText, "wiring: positive pin for an external excitation");
ATTRIBUTE(kWiringNegativeExcitation, 10677, tText, "wiring: negative pin for an external excitation");
ATTRIBUTE(kWiringQuarterBridge,      8677,  tText, "wiring: pin of the quarter bridge");
ATTRIBUTE(kWiringAccessoryName,      8650,  tText, "wiring: name of the accessory");
ATTRIBUTE(kOption8649,               8649,  tText, "always empty");
// clang-format on

}

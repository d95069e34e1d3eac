// The attributes of start, reference and pause triggers. Levels are in the unit of the signal that is watched.
#pragma once

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/catalogue/common_values.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tTriggerType, none = 10230, digitalEdge = 10150, digitalLevel = 10152, analogEdge = 10099,
            analogLevel = 10101, analogWindow = 10103, software = 10292, immediate = 10401);
ENUMERATION(tSlope, rising = 10280, falling = 10171);
ENUMERATION(tActiveLevel, above = 10093, below = 10107);
ENUMERATION(tWindowTriggerCondition1, entering = 10163, leaving = 10208);
ENUMERATION(tWindowTriggerCondition2, inside = 10199, outside = 10251);

// start trigger
ATTRIBUTE(kStartTriggerType,                 5011,  tTriggerType,            "start trigger: type");
ATTRIBUTE(kStartTriggerTerminal,             12062, tText,                   "terminal that carries the start trigger");
ATTRIBUTE(kStartTriggerDestinations,         1412,  tTexts,                  "terminals that get the start trigger");
ATTRIBUTE(kStartTriggerDigitalSource,        5127,  tText,                   "start trigger, digital edge: source terminal");
ATTRIBUTE(kStartTriggerDigitalEdge,          5124,  tEdge,                   "start trigger, digital edge: rising or falling");
ATTRIBUTE(kStartTriggerAnalogSource,         5016,  tText,                   "start trigger, analog edge: source");
ATTRIBUTE(kStartTriggerAnalogSlope,          5015,  tSlope,                  "start trigger, analog edge: rising or falling");
ATTRIBUTE(kStartTriggerAnalogLevel,          5014,  double,                  "start trigger, analog edge: level");
ATTRIBUTE(kStartTriggerAnalogHysteresis,     5013,  double,                  "start trigger, analog edge: hysteresis");
ATTRIBUTE(kStartTriggerAnalogCoupling,       8755,  tCoupling,               "start trigger, analog edge: coupling");
ATTRIBUTE(kStartTriggerWindowSource,         5120,  tText,                   "start trigger, analog window: source");
ATTRIBUTE(kStartTriggerWindowCondition,      5121,  tWindowTriggerCondition1, "start trigger, analog window: entering or leaving");
ATTRIBUTE(kStartTriggerWindowTop,            5123,  double,                  "start trigger, analog window: top");
ATTRIBUTE(kStartTriggerWindowBottom,         5122,  double,                  "start trigger, analog window: bottom");
ATTRIBUTE(kStartTriggerWindowCoupling,       8756,  tCoupling,               "start trigger, analog window: coupling");
ATTRIBUTE(kStartDelay,                       6230,  double,                  "start trigger: delay");
ATTRIBUTE(kStartDelayUnits,                  6344,  tDigitalWidthUnits,      "start trigger: unit of the delay");

// reference trigger
ATTRIBUTE(kReferenceTriggerType,             5145,  tTriggerType,            "reference trigger: type");
ATTRIBUTE(kReferenceTriggerTerminal,         12063, tText,                   "terminal that carries the reference trigger");
ATTRIBUTE(kReferenceTriggerDestinations,     1424,  tTexts,                  "terminals that get the reference trigger");
ATTRIBUTE(kReferenceTriggerDigitalSource,    5172,  tText,                   "reference trigger, digital edge: source terminal");
ATTRIBUTE(kReferenceTriggerDigitalEdge,      5168,  tEdge,                   "reference trigger, digital edge: rising or falling");
ATTRIBUTE(kReferenceTriggerAnalogSource,     5156,  tText,                   "reference trigger, analog edge: source");
ATTRIBUTE(kReferenceTriggerAnalogSlope,      5155,  tSlope,                  "reference trigger, analog edge: rising or falling");
ATTRIBUTE(kReferenceTriggerAnalogLevel,      5154,  double,                  "reference trigger, analog edge: level");
ATTRIBUTE(kReferenceTriggerAnalogHysteresis, 5153,  double,                  "reference trigger, analog edge: hysteresis");
ATTRIBUTE(kReferenceTriggerAnalogCoupling,   8757,  tCoupling,               "reference trigger, analog edge: coupling");
ATTRIBUTE(kReferenceTriggerWindowSource,     5158,  tText,                   "reference trigger, analog window: source");
ATTRIBUTE(kReferenceTriggerWindowCondition,  5159,  tWindowTriggerCondition1, "reference trigger, analog window: entering or leaving");
ATTRIBUTE(kReferenceTriggerWindowTop,        5161,  double,                  "reference trigger, analog window: top");
ATTRIBUTE(kReferenceTriggerWindowBottom,     5160,  double,                  "reference trigger, analog window: bottom");
ATTRIBUTE(kReferenceTriggerWindowCoupling,   6231,  tCoupling,               "reference trigger, analog window: coupling");
ATTRIBUTE(kPretriggerSamples,                5189,  u32,                     "reference trigger: samples to keep from before it");

// pause trigger
ATTRIBUTE(kPauseTriggerType,                 4966,  tTriggerType,            "pause trigger: type");
ATTRIBUTE(kPauseTriggerTerminal,             12064, tText,                   "terminal that carries the pause trigger");
ATTRIBUTE(kPauseTriggerDestinations,         5653,  tTexts,                  "terminals that get the pause trigger");
ATTRIBUTE(kPauseTriggerDigitalSource,        4985,  tText,                   "pause trigger, digital level: source terminal");
ATTRIBUTE(kPauseTriggerDigitalLevel,         4992,  tLevel,                  "pause trigger, digital level: high or low");
ATTRIBUTE(kPauseTriggerAnalogSource,         4976,  tText,                   "pause trigger, analog level: source");
ATTRIBUTE(kPauseTriggerAnalogCondition,      4977,  tActiveLevel,            "pause trigger, analog level: above or below");
ATTRIBUTE(kPauseTriggerAnalogLevel,          4969,  double,                  "pause trigger, analog level: level");
ATTRIBUTE(kPauseTriggerAnalogHysteresis,     4968,  double,                  "pause trigger, analog level: hysteresis");
ATTRIBUTE(kPauseTriggerAnalogCoupling,       8758,  tCoupling,               "pause trigger, analog level: coupling");
ATTRIBUTE(kPauseTriggerWindowSource,         4979,  tText,                   "pause trigger, analog window: source");
ATTRIBUTE(kPauseTriggerWindowCondition,      4980,  tWindowTriggerCondition2, "pause trigger, analog window: inside or outside");
ATTRIBUTE(kPauseTriggerWindowTop,            4982,  double,                  "pause trigger, analog window: top");
ATTRIBUTE(kPauseTriggerWindowBottom,         4981,  double,                  "pause trigger, analog window: bottom");
ATTRIBUTE(kPauseTriggerWindowCoupling,       8759,  tCoupling,               "pause trigger, analog window: coupling");
// clang-format on

}

// The attributes of a digitizer's triggers, beyond those that every task has.
#pragma once

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/catalogue/triggers.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tEdgeTriggerCondition, lowThreshold = 10469, highThreshold = 10470, hysteresis = 10471);
// The value for none is 10480, not 0, so a zeroed variable means neither of the two; compare with
// the enumerators instead of testing for zero.
ENUMERATION(tModifier, none = 10480, autoTrigger = 10481);
// This type and the two that follow have no named values. The video trigger attributes that use
// them can therefore be handled only by number.
ENUMERATION(tVideoFormat, );
ENUMERATION(tVideoTriggerCondition, );
ENUMERATION(tSign, );

// Comes on top of the timeout instead of replacing it: a timeout of 0.02 s and an extra time of
// 0.01 s make the trigger come by itself after 0.03 s.
ATTRIBUTE(kAutoTriggerExtraTime,              8640,  double,                "auto trigger: time added to its timeout, in seconds");
ATTRIBUTE(kReferenceTriggerDelay,             5251,  double,                "reference trigger: delay, in seconds");
ATTRIBUTE(kExternalTriggerImpedance,          6232,  double,                "impedance of the external trigger input, in ohms");
// Decides which of the two threshold codes below matters. With hysteresis both do, since the
// signal has to cross one threshold before a crossing of the other counts.
ATTRIBUTE(kEdgeTriggerCondition,              6499,  tEdgeTriggerCondition, "reference trigger, analog edge: threshold that fires it");
ATTRIBUTE(kLowThresholdDacCode,               6503,  u32,                   "reference trigger: code of the low threshold");
ATTRIBUTE(kHighThresholdDacCode,              6504,  u32,                   "reference trigger: code of the high threshold");
ATTRIBUTE(kTriggerModifier,                   6518,  tModifier,             "reference trigger: whether it comes by itself after a timeout");
ATTRIBUTE(kReferenceSoftwareTrigger,          6479,  u32,                   "reference trigger: key of the software trigger");
ATTRIBUTE(kReadyForReferenceDestinations,     5665,  tTexts,                "terminals that get the ready-for-reference event");
// The type decides which of the following attributes apply: a digital edge takes its source from
// 5201 and its direction from 6490, a digital level takes 6489 and 5193.
ATTRIBUTE(kArmTriggerType,                    5192,  tTriggerType,          "arm trigger: type");
ATTRIBUTE(kArmTriggerDigitalSource,           5201,  tText,                 "arm trigger, digital edge: source terminal");
// The level source is a separate attribute from the edge source. When the type changes from edge
// to level, the terminal has to be given here too.
ATTRIBUTE(kArmTriggerLevelSource,             6489,  tText,                 "arm trigger, digital level: source terminal");
ATTRIBUTE(kArmTriggerDigitalEdge,             6490,  tEdge,                 "arm trigger, digital edge: rising or falling");
ATTRIBUTE(kArmTriggerDigitalLevel,            5193,  tLevel,                "arm trigger, digital level: high or low");
ATTRIBUTE(kArmSoftwareTrigger,                6480,  u32,                   "arm trigger: key of the software trigger");
ATTRIBUTE(kReadyForReferenceArmDestinations,  6591,  tTexts,                "terminals that get the ready-for-reference-arm event");
// For the start trigger this header lists the level and software attributes but no edge source or
// direction, unlike for the arm and advance triggers.
ATTRIBUTE(kStartTriggerLevelSource,           6457,  tText,                 "start trigger, digital level: source terminal");
ATTRIBUTE(kStartTriggerDigitalLevel,          6458,  tLevel,                "start trigger, digital level: high or low");
ATTRIBUTE(kStartSoftwareTrigger,              6477,  u32,                   "start trigger: key of the software trigger");
ATTRIBUTE(kStartedEventDestinations,          6399,  tTexts,                "terminals that get the started event");
ATTRIBUTE(kReadyForStartDestinations,         5641,  tTexts,                "terminals that get the ready-for-start event");
// Built like the arm trigger: the type selects either the edge pair 4962 and 4960 or the level
// pair 6487 and 6488.
ATTRIBUTE(kAdvanceTriggerType,                4965,  tTriggerType,          "advance trigger: type");
ATTRIBUTE(kAdvanceTriggerDigitalSource,       4962,  tText,                 "advance trigger, digital edge: source terminal");
ATTRIBUTE(kAdvanceTriggerLevelSource,         6487,  tText,                 "advance trigger, digital level: source terminal");
ATTRIBUTE(kAdvanceTriggerDigitalEdge,         4960,  tEdge,                 "advance trigger, digital edge: rising or falling");
ATTRIBUTE(kAdvanceTriggerDigitalLevel,        6488,  tLevel,                "advance trigger, digital level: high or low");
ATTRIBUTE(kAdvanceSoftwareTrigger,            6426,  u32,                   "advance trigger: key of the software trigger");
ATTRIBUTE(kReadyForAdvanceDestinations,       6398,  tTexts,                "terminals that get the ready-for-advance event");
// The delay depth moves in steps of this size, so a wanted depth may have to be rounded: with a
// step of 8 ticks, 20 ticks becomes 16 or 24. After rounding up, the result still has to stay
// within kMaximumTriggerDelayDepth.
ATTRIBUTE(kTriggerDelayGranule,               6469,  u32,                   "step of the trigger delay depth, in board clock ticks");
ATTRIBUTE(kTriggerDelayDepth,                 6470,  u32,                   "depth of the trigger delay, in board clock ticks");
ATTRIBUTE(kMaximumTriggerDelayDepth,          6471,  u32,                   "largest depth of the trigger delay, in board clock ticks");
ATTRIBUTE(kTriggerToJClkWord,                 8540,  u32,                   "trigger-to-JClk time: first word of its requests");
// Has to be stored before kTriggerToJClkTimeB, because storing that one sends both; a later change
// here would miss that request. With a clock multiplier of 4, a stored 1000 goes out as 4000, so
// the product has to fit the word it is sent in.
ATTRIBUTE(kTriggerToJClkTimeA,                6579,  u64,                   "trigger-to-JClk time: first value, sent times the clock multiplier");
ATTRIBUTE(kTriggerToJClkTimeB,                6580,  u64,                   "trigger-to-JClk time: second value; storing it sends both");
// Belongs to the device's answer, so it has meaning only after the request that storing
// kTriggerToJClkTimeB sets off.
ATTRIBUTE(kTriggerToJClkReply,                6582,  u32,                   "trigger-to-JClk time: first word of the device's reply");
ATTRIBUTE(kAlternateTriggerSource,            6530,  tText,                 "reference trigger of type 10476: source");
ATTRIBUTE(kVideoFormat,                       6521,  tVideoFormat,          "video trigger: format");
ATTRIBUTE(kVideoTriggerCondition,             6522,  tVideoTriggerCondition, "video trigger: condition");
ATTRIBUTE(kVideoTriggerSign,                  6523,  tSign,                 "video trigger: sign");
// This attribute and the next name the terminals that carry the triggers. They are not the sources
// that the triggers listen to.
ATTRIBUTE(kDigitizerStartTriggerTerminal,     8622,  tText,                 "terminal that carries a digitizer's start trigger");
ATTRIBUTE(kDigitizerReferenceTriggerTerminal, 8623,  tText,                 "terminal that carries a digitizer's reference trigger");
// clang-format on

}

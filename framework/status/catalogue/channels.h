// The status codes of channels, their ranges and their sensors.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kNoSuchPhysicalChannel,       -200170, "The device has no such channel");
STATUS_CODE(kChannelNotInTask,            -200486, "The task has no such channel");
STATUS_CODE(kInputUsedTwice,              -200072, "The task measures this input already");
STATUS_CODE(kTooManyChannels,             -200168, "The task has more channels than the device can scan");
STATUS_CODE(kNothingToScan,               -213705, "No channel of the task gives samples");
STATUS_CODE(kNoTimingChannel,             -200478, "No channel takes part in the timing of the task");
STATUS_CODE(kAttributeNotSupported,       -200452, "The device or task does not support this attribute or operation");
STATUS_CODE(kNoSuitableRange,             -200082, "No range holds these values, or the highest is not above the lowest");
STATUS_CODE(kConstantScale,               -200357, "The scale makes all values of the range the same");
STATUS_CODE(kScaledValueOutOfReach,       -200535, "The scaled value is beyond what the board can reach");
STATUS_CODE(kScaledValueOutOfRange,       -200536, "The scaled value lies outside the range that was chosen");
STATUS_CODE(kCustomScaleOutOfRange,       -200537, "With this custom scale the value is out of reach");
STATUS_CODE(kChannelsDiffer,              -200106, "All channels of a task need the same value here");
STATUS_CODE(kInstrumentSettingsDiffer,    -200128, "Channels of one instrument need the same setting here");
STATUS_CODE(kExcitationsDiffer,           -200257, "All channels of a task need the same excitation");
STATUS_CODE(kInputSourcesDiffer,          -200573, "All channels of a task need the same source");
STATUS_CODE(kAutoZeroModesDiffer,         -201098, "All channels of a task need the same auto-zero");
STATUS_CODE(kCouplingConflictsWithSource, -201125, "Coupling and input source contradict each other");
STATUS_CODE(kExcitationNeededForScaling,  -201127, "A bridge needs its excitation for scaling");
STATUS_CODE(kACCouplingNeeded,            -201172, "A sensor that is driven by a current needs AC coupling");
STATUS_CODE(kThermocoupleNeeded,          -201187, "The channel beside a cold junction has to measure a thermocouple");
STATUS_CODE(kReadStateFirst,              -201194, "Read the state attribute before the list of channel names");
STATUS_CODE(kADCModeTooSlow,              -201208, "This mode of the converter is too slow for the rate");
STATUS_CODE(kGroundAndExternalReference,  -200974, "The reference cannot be external and connected to ground at once");
// clang-format on

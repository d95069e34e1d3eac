// The status codes of triggers.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kStartTriggerNotOnFirstChannel,   -200131, "A start trigger can only watch the first channel of the task");
STATUS_CODE(kTooFewPosttriggerSamples,        -200213, "Too few samples are requested for the reference trigger");
STATUS_CODE(kTooManyPosttriggerSamples,       -200575, "More samples are requested after the reference trigger than the board can count");
STATUS_CODE(kNoAnalogTriggers,                -200214, "The board has no analog triggers");
STATUS_CODE(kTriggerCircuitConflict,          -200261, "Several triggers need the same circuit with different settings");
STATUS_CODE(kTriggerOnDemand,                 -200262, "Samples that are taken on demand cannot have a trigger");
STATUS_CODE(kPauseTriggerChannelNotAlone,     -200263, "A pause trigger can only watch a channel that is alone in its task");
STATUS_CODE(kReferenceTriggerChannelNotAlone, -200264, "A reference trigger can only watch a channel that is alone in its task");
STATUS_CODE(kInvalidTriggerSource,            -200265, "The source of the trigger is no channel of the task");
STATUS_CODE(kStartDelayTooShort,              -200333, "The start delay is too short");
STATUS_CODE(kStartDelayTooLong,               -200334, "The start delay is too long");
STATUS_CODE(kReferenceTriggerNeedsFinite,     -200358, "Only a finite acquisition can have a reference trigger");
STATUS_CODE(kDelayWithExternalSampleClock,    -200436, "An external sample clock allows no start delay");
STATUS_CODE(kTriggerSourceMissing,            -200797, "The trigger needs a source");
// clang-format on

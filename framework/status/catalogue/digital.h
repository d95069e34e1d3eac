// The status codes of digital input and output.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kLineIsInputOnly,           -200012, "The line cannot be an output");
STATUS_CODE(kNoDigitalChannelType,      -223752, "A digital channel has to be a digital input or a digital output");
STATUS_CODE(kPortNotMemoryMapped,       -201130, "The port of this line does not allow memory-mapped access");
STATUS_CODE(kPortHasNoClock,            -201062, "The port of this line cannot follow a clock; only port 0 can");
STATUS_CODE(kSampleClockSourceNeeded,   -200303, "The ports have no clock of their own; name the source of the sample clock");
STATUS_CODE(kClockedInputNeedsTristate, -200839, "Lines that are sampled on a clock have to be released");
STATUS_CODE(kSinglePointNotClocked,     -200998, "Digital lines on a sample clock cannot have single-point timing");
STATUS_CODE(kMechanismConflictsBuffer,  -200216, "Immediate transfer has no buffer, and every other mechanism needs one");
STATUS_CODE(kNoLinesToWatch,            -200751, "Change detection needs at least one line to watch");
STATUS_CODE(kWatchedLineOfOtherDevice,  -200648, "A line that is watched has to be on the device of the task");
STATUS_CODE(kLineCannotBeWatched,       -201020, "Only lines of port 0 can be watched for changes");
STATUS_CODE(kAboveDigitalRate,          200036,  "The sample clock is faster than the port is specified for");
// clang-format on

#pragma once
// Whether a channel can measure what its user wants.

#include "framework/experts/channel_expert.h"

namespace nZVMEL200 {

// This is for channels without an expert that converts their samples, which give volts alone. Raises kValueNotAllowed
// when the user has set kMeasurementType to something else.
void checkGivesVolts(iChannelExpert& channel, tStatus2& status);

}

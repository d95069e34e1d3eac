// The status codes of calibration procedures and of the tasks that they make.
#pragma once
#include "framework/status/code.h"
// clang-format off
STATUS_CODE(kProcedureSessionOpen,     -225346, "A session of the calibration procedure is open");
STATUS_CODE(kNoCollectedData,          -225349, "Nothing was measured for this constant");
STATUS_CODE(kNamedChannelsDisagree,    -200657, "The named channels have different values of the attribute");
STATUS_CODE(kTaskChannelsDisagree,     -200658, "The channels of the task have different values of the attribute");
// clang-format on

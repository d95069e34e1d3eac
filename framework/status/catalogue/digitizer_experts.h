// The status codes of a digitizer's device and channel experts.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kNoConfigurationObject,   -224201, "The digitizer cannot be opened without its entry in the configuration store");
STATUS_CODE(kChannelNotInitialized,   -224207, "The channel of the digitizer is not initialized");
STATUS_CODE(kDigitizerNotOpen,        -224209, "The digitizer is not open");
STATUS_CODE(kNoPhysicalChannelNamed,  -214201, "The channel names no physical channel");
STATUS_CODE(kUnknownDigitizerChannel, -214202, "The digitizer has no physical channel of this name");
// clang-format on

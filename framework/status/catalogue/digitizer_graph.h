// The status codes of a digitizer's attribute set and dependency graph.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kDigitizerInternal,     -224200, "Internal error of the digitizer: a value is missing or unexpected");
STATUS_CODE(kAlreadyInitialized,    -224202, "The digitizer is initialized already");
STATUS_CODE(kNoSuchChannelIndex,    -224205, "The digitizer has no channel of this index");
STATUS_CODE(kNoSuchAttributeScope,  -224206, "The scope of an attribute must be channel, timing or device");
STATUS_CODE(kSecondWriter,          -214208, "Internal error of the digitizer: two builders write the same value");
STATUS_CODE(kOnboardGainNotEnabled, -214244, "The onboard gain can change during an acquisition only on a channel that is processed on the board");
STATUS_CODE(kCircularDependency,    -214246, "Internal error of the digitizer: a value depends on itself");
// clang-format on

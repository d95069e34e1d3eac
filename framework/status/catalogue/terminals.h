// The status codes of the frequency output, of line filters and of accessories.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kFrequencyOutOfReach,      -200736, "The frequency output cannot make this frequency");
STATUS_CODE(kFilterWidthNeeded,        -200771, "A filter that is enabled needs a minimum pulse width");
STATUS_CODE(kTerminalHasNoFilter,      -200772, "The terminal has no filter");
STATUS_CODE(kFilterRequestsDiffer,     -200774, "Another filter is requested for this terminal already");
STATUS_CODE(kFilterChangedTwice,       -200645, "The filter of this terminal was changed to another one since the last commit");
STATUS_CODE(kConfigurationUnavailable, -209852, "The hardware configuration cannot give the product of the device");
// clang-format on

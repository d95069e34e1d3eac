// The status codes with which a digitizer's onboard signal processing refuses settings.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kTooManyDdcs,               -214233, "More down-converters are enabled than the acquisition uses, or it uses more than the device has");
STATUS_CODE(kProcessingConflict,        -214234, "These settings of onboard processing cannot be used together");
STATUS_CODE(kProcessingOnFirstChannel,  -214235, "This kind of onboard processing is available only on the first channel");
STATUS_CODE(kChannelWithoutDdc,         -214236, "While a down-converter is enabled, only channels with an enabled down-converter can be fetched");
STATUS_CODE(kDdcInputDisabled,          -224234, "A channel that is the input of a down-converter must be enabled");
STATUS_CODE(kDdcInputNotProcessed,      -224235, "A channel that is the input of a down-converter must take the processing path");
STATUS_CODE(kResamplingWithoutDdc,      -224238, "The resampler can be used only while a down-converter is enabled");
STATUS_CODE(kResamplingRateTooHigh,     -224239, "The resampler needs an IQ rate of at most half the board clock");
STATUS_CODE(kCoefficientOutsideRange,   -224240, "An equalization coefficient must lie between -1 and 1");
// clang-format on

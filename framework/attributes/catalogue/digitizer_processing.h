// The attributes of a digitizer's onboard signal processing.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tDataProcessingMode, real = 0, complex = 1);
// The list of values is empty, so kOspErrorReporting has no named values to compare with and can
// be handled only as a number.
ENUMERATION(tErrorFlowErrorReporting, );
ENUMERATION(tTrigDectorLocation, analogCircuit = 0, processedData = 1);

ATTRIBUTE(kTriggerDetectorLocation,  6644,  tTrigDectorLocation,      "reference trigger: where it is detected");
// A yes-or-no answer held in a u32, as are the other switches here. The type admits values above
// 1, so a test against zero covers more than a test for exactly 1.
ATTRIBUTE(kHasOnboardProcessing,     6670,  u32,                      "whether the device processes samples on the board");
ATTRIBUTE(kOspErrorReporting,        6614,  tErrorFlowErrorReporting, "onboard processing: how errors are reported");
ATTRIBUTE(kDdcCount,                 6619,  u32,                      "down-converters that the acquisition uses");
ATTRIBUTE(kIQRate,                   6606,  double,                   "output rate of the down-converters, in Hz");
// kDdcProcessingMode (6617) has the same type but its own ID. Code that changes between real and
// complex samples has to consider both attributes.
ATTRIBUTE(kDataProcessingMode,       6610,  tDataProcessingMode,      "onboard processing: real or complex samples");
ATTRIBUTE(kOspFeatureFlags,          6620,  u32,                      "onboard processing: feature flags");
ATTRIBUTE(kOspDataDelay,             6626,  double,                   "onboard processing: extra delay of the data, in seconds");
ATTRIBUTE(kBurstTriggerTime,         6645,  double,                   "burst trigger: time, in seconds");
// Being switched on and being permitted are two attributes; kResamplingPermitted tells whether the
// resampler may be used at all.
ATTRIBUTE(kResamplingEnable,         6659,  u32,                      "fractional resampler: on or off");
ATTRIBUTE(kResamplingPermitted,      6662,  u32,                      "fractional resampler: whether it may be used");
ATTRIBUTE(kDdcEnable,                6608,  u32,                      "down-converter: on or off");
// kEqualizationLength gives the upper bound for the size of this list, not its present size: with
// a bound of 21, a list of 15 coefficients fits and one of 30 does not.
ATTRIBUTE(kEqualizationCoefficients, 6640,  tNumbers,                 "equalization: coefficients");
ATTRIBUTE(kEqualizationLength,       6641,  u32,                      "equalization: most coefficients");
ATTRIBUTE(kEqualizationSelection,    6642,  u32,                      "equalization: selection");
ATTRIBUTE(kChannelProcessingEnable,  6613,  u32,                      "whether the channel's data take the processing path");
ATTRIBUTE(kOnboardGain,              6615,  double,                   "onboard gain");
ATTRIBUTE(kOnboardOffset,            6616,  double,                   "onboard offset");
ATTRIBUTE(kNcoFrequency,             6607,  double,                   "down-converter: centre frequency, in Hz");
ATTRIBUTE(kFrequencyTranslation,     6609,  u32,                      "down-converter: whether it mixes");
ATTRIBUTE(kDdcProcessingMode,        6617,  tDataProcessingMode,      "down-converter: data processing mode");
ATTRIBUTE(kNcoPhaseI,                6611,  double,                   "down-converter: phase of the I path, in degrees");
ATTRIBUTE(kNcoPhaseQ,                6612,  double,                   "down-converter: phase of the Q path, in degrees");
// Names a channel as text, in contrast to the numeric settings of the down-converter above.
ATTRIBUTE(kDdcQSource,               6618,  tText,                    "down-converter: channel of the Q input");
// clang-format on

}

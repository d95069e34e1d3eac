// The attributes of analog-input channels, and what their front end reports.
#pragma once

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/catalogue/common_values.h"

namespace nZVTLXA100 {

// clang-format off
// Where only the kind of signal is known, the number tells the types apart.
ENUMERATION(tUsageTypeAI, voltage = 10322, acVoltage = 10350, thermocoupleVoltage = 10303, current = 10134,
            acCurrent = 10351, builtInTemperatureSensor = 10311, resistance = 10278, resistance10301 = 10301,
            resistance10302 = 10302, bridge10300 = 10300, bridge10323 = 10323, bridge15899 = 15899,
            bridge15902 = 15902, bridge15905 = 15905, bridge15908 = 15908);
ENUMERATION(tAINativeUnits, volts = 10348);
ENUMERATION(tAutoZeroMode, everySample = 10164, rescaleOnly = 10244, none = 10230);
ENUMERATION(tADCTimingMode, );
ENUMERATION(tDataJustification, left = 10209, right = 10279);

ATTRIBUTE(kMeasurementType,         1685,  tUsageTypeAI,           "what is measured");
ATTRIBUTE(kTerminalConfiguration,   4247,  tTerminalConfiguration, "terminal configuration");
ATTRIBUTE(kCoupling,                100,   tCoupling,              "coupling");
ATTRIBUTE(kInputSource,             8600,  tText,                  "internal signal that replaces the external one");
ATTRIBUTE(kIsInScan,                8586,  u32,                    "whether the channel is in the scan");
ATTRIBUTE(kScanWord,                104,   u32,                    "scan list: word of the channel");

// range
ATTRIBUTE(kMinimum,                 6110,  double,                 "lowest value expected, in the channel's unit");
ATTRIBUTE(kMaximum,                 6109,  double,                 "highest value expected, in the channel's unit");
ATTRIBUTE(kInputUnits,              4244,  tVoltageUnits,          "unit of the expected values");
ATTRIBUTE(kNativeUnits,             10681, tAINativeUnits,         "native unit");
ATTRIBUTE(kRangeLow,                6166,  double,                 "input range: lower limit, in volts");
ATTRIBUTE(kRangeHigh,               6165,  double,                 "input range: upper limit, in volts");
ATTRIBUTE(kAbsoluteMinimum,         8901,  double,                 "lowest value that any range measures");
ATTRIBUTE(kAbsoluteMaximum,         8902,  double,                 "highest value that any range measures");
ATTRIBUTE(kInputScaleName,          6112,  tText,                  "name of the channel's custom scale");

// converter
ATTRIBUTE(kResolution,              5989,  double,                 "resolution");
ATTRIBUTE(kResolutionUnits,         5988,  tResolutionType,        "unit of the resolution");
ATTRIBUTE(kRawSampleSize,           8922,  u32,                    "bits of a raw sample");
ATTRIBUTE(kRawSampleJustification,  80,    tDataJustification,     "justification of raw samples");
ATTRIBUTE(kADCTimingMode,           10745, tADCTimingMode,         "converter timing mode");
ATTRIBUTE(kScalingCoefficients,     6448,  tNumbers,               "polynomial from codes to values, constant term first");
ATTRIBUTE(kCodeOffset,              6430,  double,                 "offset, in codes, added when scaling");
ATTRIBUTE(kTrackHoldSettlingTime,   8552,  double,                 "settling time of the track and hold, in seconds");
ATTRIBUTE(kFilterEnable,            6146,  u32,                    "filter: on or off");
ATTRIBUTE(kFilterCutoff,            6147,  double,                 "filter: cutoff, in Hz");
ATTRIBUTE(kAutoZeroMode,            5984,  tAutoZeroMode,          "auto-zero: whether a reading of ground is subtracted");
ATTRIBUTE(kAutoZeroChannel,         6431,  tText,                  "auto-zero: name of the channel to subtract");

// faults that the front end reports
ATTRIBUTE(kFrontEndReport1State,    10726, u32,                    "front-end report 1: state of all channels");
ATTRIBUTE(kFrontEndReport1Channels, 10727, tTexts,                 "front-end report 1: names of the channels concerned");
ATTRIBUTE(kFrontEndReport2State,    10902, u32,                    "front-end report 2: state of all channels");
ATTRIBUTE(kFrontEndReport2Channels, 10903, tTexts,                 "front-end report 2: names of the channels concerned");
ATTRIBUTE(kFrontEndReport3State,    10904, u32,                    "front-end report 3: state of all channels");
ATTRIBUTE(kFrontEndReport3Channels, 10905, tTexts,                 "front-end report 3: names of the channels concerned");

// no effect
ATTRIBUTE(kOption6392,              6392,  u32,                    "no effect");
ATTRIBUTE(kOption8903,              8903,  u32,                    "no effect");
ATTRIBUTE(kOption9048,              9048,  u32,                    "no effect");
ATTRIBUTE(kOption10748,             10748, u32,                    "no effect");
ATTRIBUTE(kOption12692,             12692, u32,                    "no effect");
// clang-format on

}

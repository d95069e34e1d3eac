// The attributes of a digitizer as a whole: what it is, its records, events and calibration signals.
#pragma once

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tHsdAcquisitionType, normal = 10459);
// There are no enumerators, yet kRisMethod still gets a type of its own. The comma passes an empty
// argument to the macro.
ENUMERATION(tHsdRISMethod, );
// Two numbers are easily mistaken for those of tCoupling: dc is 10050 in both, but ground is 10473
// here and 10066 there. Also, none is 10230 and not 0.
ENUMERATION(tHsdCalSignalWaveform, none = 10230, dc = 10050, squareWave = 10472, ground = 10473, testTone = 10475);

ATTRIBUTE(kChannelCount,                       5225,  u32,                   "channels of the digitizer");
ATTRIBUTE(kDigitizerAcquisitionType,           6483,  tHsdAcquisitionType,   "kind of acquisition of a digitizer");
// The space that a sample takes, which can exceed its resolution: samples of 14 bits stored in 16
// have a size of 16 and a kDigitizerResolution of 14.
ATTRIBUTE(kSampleSize,                         5222,  u32,                   "bits of a stored sample");
ATTRIBUTE(kDigitizerResolution,                6540,  u32,                   "resolution of the samples, in bits");
ATTRIBUTE(kBusCode,                            6581,  u32,                   "code of the device's bus");
ATTRIBUTE(kDeviceVariant,                      6602,  u32,                   "variant of the digitizer");
// A fraction and not a percentage: 0.01 at a full scale of 2 V is 0.02 V.
ATTRIBUTE(kSimulatedNoise,                     6627,  double,                "noise of a device without hardware, as a fraction of full scale");
ATTRIBUTE(kDeviceDescription,                  6629,  tText,                 "product, serial number and versions of the digitizer");
ATTRIBUTE(kIsSimulated,                        8906,  u32,                   "whether the device is without hardware");
// What is acquired, as opposed to kRecordCount, which is what was asked for. Code that sizes
// buffers for acquired data needs the actual numbers: 3 records of 1000 samples are 3000 samples.
ATTRIBUTE(kActualRecordCount,                  6496,  u32,                   "records that are acquired");
ATTRIBUTE(kActualRecordLength,                 6497,  u32,                   "samples of a record that are acquired");
// Counted in samples, so the bytes depend on kSampleSize: 1000 samples of 16 bits take 2000 bytes.
ATTRIBUTE(kOnboardMemorySamples,               5233,  u32,                   "size of the onboard memory, in samples");
// Its counterpart kSyncEdgeB is in digitizer_clocks.h and has the lower number, 8633 against 8634.
ATTRIBUTE(kSyncEdgeA,                          8634,  u32,                   "first edge to synchronize with the board clock");
ATTRIBUTE(kDoneEventDestinations,              1367,  tTexts,                "terminals that get the done event");
ATTRIBUTE(kFrequencyOutDestinations,           5905,  tTexts,                "terminals that get the frequency output");
ATTRIBUTE(kRecordCount,                        4873,  u32,                   "records to acquire");
ATTRIBUTE(kEndOfRecordDestinations,            5689,  tTexts,                "terminals that get the end-of-record event");
ATTRIBUTE(kReadyForStartOrAdvanceDestinations, 6592,  tTexts,                "terminals that get the ready-for-start-or-advance event");
ATTRIBUTE(kUseTdc,                             6519,  u32,                   "whether the time-to-digital converter is used");
ATTRIBUTE(kRisMethod,                          4904,  tHsdRISMethod,         "method of random-interleaved sampling");
ATTRIBUTE(kCalSignalWaveform,                  6505,  tHsdCalSignalWaveform, "calibration signal: waveform");
ATTRIBUTE(kCalSignalGain,                      6506,  double,                "calibration signal: gain");
ATTRIBUTE(kTestToneFrequency,                  6507,  double,                "test tone: frequency, in Hz");
// In percent, so a half is 50 and not 0.5; kPowerClockDutyCycle uses the same unit.
ATTRIBUTE(kTestToneDutyCycle,                  6508,  double,                "test tone: duty cycle, in percent");
// The test tone and the power clock share this base, so a change of it affects both. A base of 100
// MHz divided by 1000 gives 100 kHz.
ATTRIBUTE(kDividerBaseFrequency,               6593,  double,                "clock from which test tone and power clock are divided, in Hz");
// An open session and a running self-calibration are separate states with a flag each, so neither
// can be inferred from the other.
ATTRIBUTE(kExternalCalibrationRuns,            6648,  u32,                   "whether an external calibration session is open");
ATTRIBUTE(kSelfCalibrationRuns,                6647,  u32,                   "whether a self-calibration runs");
// One text carries several overrides: a=1;b=2; sets two constants. The numbers are text until they
// are parsed, so the compiler checks neither names nor values.
ATTRIBUTE(kAlignmentConstants,                 6643,  tText,                 "delay constants to override, as name=value; pairs");
ATTRIBUTE(kMiscInternalFeatures,               6532,  u32,                   "word of internal features");
ATTRIBUTE(kVerifyChecksums,                    6534,  u32,                   "whether a compile verifies the EEPROM's checksums");
// Graphviz reads the dot language, so the text can be drawn as a picture.
ATTRIBUTE(kGraphText,                          6589,  tText,                 "the dependency graph, in the dot language");
// clang-format on

}

// The attributes of a device: what it can do, asked without a task. Flags are 0 or 1.
#pragma once

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/catalogue/common_values.h"

namespace nZVTLXA100 {

// clang-format off
ATTRIBUTE(kOption9020,                    9020,  u32,       "word of the board's bus, 0 on these boards");
// As a flag it does not tell how many triggers there are.
ATTRIBUTE(kHasAnalogTriggers,             10628, u32,       "whether the device has analog triggers");
ATTRIBUTE(kOption10629,                   10629, u32,       "1 on a device whose terminals can be routed");
// A count and not a flag, so code that merely needs to know whether there are any has to test for
// more than 0.
ATTRIBUTE(kNamedTimebaseCount,            10739, u32,       "number of master timebases that can be shared");
ATTRIBUTE(kHasReferenceClock,             10741, u32,       "whether the device locks to a reference clock");
// Has a meaning only where kHasReferenceClock is 1.
ATTRIBUTE(kDeviceReferenceClockRate,      10742, double,    "rate of the device's reference clock, in Hz");
ATTRIBUTE(kOption10743,                   10743, u32,       "always 0");

// analog input
ATTRIBUTE(kAIFifoBytes,                   9017,  double,    "size of the input FIFO, in bytes");
ATTRIBUTE(kOption9018,                    9018,  u32,       "always 1");
// An empty list is the regular value, so a reader must not take its first element.
ATTRIBUTE(kOption9019,                    9019,  tTexts,    "always empty");
ATTRIBUTE(kAIMaximumRate,                 9021,  double,    "highest conversion rate, in Hz");
// A single channel need not reach the same rate as the aggregate of several, hence the separate
// attribute below.
ATTRIBUTE(kAIMaximumSingleChannelRate,    10636, double,    "highest rate with one channel, in Hz");
// The aggregate is shared by the channels that are scanned: 1 MHz over four channels leaves 250
// kHz for each.
ATTRIBUTE(kAIMaximumMultiChannelRate,     10637, double,    "highest aggregate rate with several channels, in Hz");
ATTRIBUTE(kAIMinimumRate,                 10638, double,    "lowest sample rate, in Hz");
// Upper and lower limits are kept in two lists here, while kAIVoltageRanges holds both limits of a
// range in one list.
ATTRIBUTE(kAIRangeMaximums,               9022,  tNumbers,  "upper limits of a channel's ranges");
ATTRIBUTE(kAIRangeMinimums,               9023,  tNumbers,  "lower limits of a channel's ranges");
// The bits give the number of codes as a power of two: 16 bits make 65536 codes. The type is
// signed, unlike the port widths below.
ATTRIBUTE(kAIResolutionBits,              9025,  i32,       "resolution of the inputs, in bits");
ATTRIBUTE(kAITerminalConfigurations,      9026,  std::vector<tTerminalConfiguration>, "terminal configurations of a channel");
// A list because a device can offer several mechanisms; the entries are values of
// tDataTransferActiveTransferMode, such as 10054 for DMA.
ATTRIBUTE(kAITransferMechanisms,          9043,  std::vector<tDataTransferActiveTransferMode>, "transfer mechanisms of the inputs");
ATTRIBUTE(kAIScanListCapacity,            9047,  u32,       "entries of the scan list");
ATTRIBUTE(kOption10630,                   10630, tIntegers, "list of values, the same on all boards");
ATTRIBUTE(kOption10639,                   10639, u32,       "always 0");
// The list is flat, so two numbers make one range and the length is even: three ranges give six
// numbers. Step through it by two. The current, bridge and output ranges have the same form.
ATTRIBUTE(kAIVoltageRanges,               10640, tNumbers,  "input ranges as pairs of limits, in volts");
ATTRIBUTE(kAICurrentRanges,               10641, tNumbers,  "input ranges as pairs of limits, in amperes");
// A ratio of the bridge's output to its excitation, so the voltage depends on the excitation:
// 0.025 volts per volt at 10 V is 0.25 V.
ATTRIBUTE(kAIBridgeRanges,                10774, tNumbers,  "input ranges as pairs of limits, in volts per volt");
ATTRIBUTE(kAICouplings,                   10644, std::vector<tCoupling>, "couplings of the inputs");
ATTRIBUTE(kAIFilterCutoffs,               10645, tNumbers,  "cutoffs of the input filter, in Hz");
ATTRIBUTE(kAIAcquisitionTypes,            12252, std::vector<tAcquisitionType>, "acquisition types of the inputs");

// analog output
ATTRIBUTE(kAOFifoSamples,                 9027,  double,    "size of the output FIFO, in samples");
// A list of timing types for the outputs; for digital lines, flags such as kDIHasSampleClock tell
// whether a clock can be used.
ATTRIBUTE(kAOTimingTypes,                 9028,  std::vector<tSampleTimingType>, "timing types of the outputs");
// The rate of the clock, which is declared apart from the update rate in kAOMaximumRate.
ATTRIBUTE(kAOMaximumClockRate,            9029,  double,    "highest rate of the output clock, in Hz");
ATTRIBUTE(kAOResolutionBits,              9030,  i32,       "resolution of the outputs, in bits");
// What the device offers, as a list; the offset of a particular channel is the single number in
// kOutputOffsetValue. References and kOutputReferenceValue are divided in the same way.
ATTRIBUTE(kAOOffsets,                     9031,  tNumbers,  "internal offsets, in volts");
ATTRIBUTE(kAOReferences,                  9032,  tNumbers,  "internal references, in volts");
ATTRIBUTE(kAOTransferMechanisms,          9044,  std::vector<tDataTransferActiveTransferMode>, "transfer mechanisms of the outputs");
// The highest value comes first, 9045 before 9046. The number does not carry its unit, which can
// be volts or amperes.
ATTRIBUTE(kAOHighestValue,                9045,  double,    "highest output value, in volts or amperes");
ATTRIBUTE(kAOLowestValue,                 9046,  double,    "lowest output value, in volts or amperes");
ATTRIBUTE(kOption10631,                   10631, tIntegers, "list of values, the same on all boards");
ATTRIBUTE(kAOHasSampleClock,              10646, u32,       "whether the outputs have a sample clock");
ATTRIBUTE(kAOMaximumRate,                 10647, double,    "highest update rate, in Hz");
ATTRIBUTE(kAOMinimumRate,                 10648, double,    "lowest update rate, in Hz");
// Flat pairs as with the inputs: one range from -10 V to 10 V takes two numbers.
ATTRIBUTE(kAOVoltageRanges,               10651, tNumbers,  "output ranges as pairs of limits, in volts");
ATTRIBUTE(kAOCurrentRanges,               10652, tNumbers,  "output ranges as pairs of limits, in amperes");
ATTRIBUTE(kAOTerminalConfigurations,      10659, std::vector<tTerminalConfiguration>, "terminal configurations of an output");
// Uses the same enumeration as the inputs, so finite means a finite generation here.
ATTRIBUTE(kAOAcquisitionTypes,            12253, std::vector<tAcquisitionType>, "generation types of the outputs");

// digital ports and lines
ATTRIBUTE(kDIMaximumRate,                 10649, double,    "highest digital input rate, in Hz");
ATTRIBUTE(kDOMaximumRate,                 10650, double,    "highest digital output rate, in Hz");
// A count of lines and not a mask: a port of 8 lines has the value 8, and the mask that covers it
// would be 0xFF.
ATTRIBUTE(kDIPortWidth,                   10660, u32,       "lines of an input port");
ATTRIBUTE(kDOPortWidth,                   10663, u32,       "lines of an output port");
// Input and output lines have separate flags, so one direction may be clocked while the other is
// not.
ATTRIBUTE(kDIHasSampleClock,              10661, u32,       "whether a clock can time the input lines");
ATTRIBUTE(kOption10662,                   10662, u32,       "1 for input lines that a clock can time");
ATTRIBUTE(kDOHasSampleClock,              10664, u32,       "whether a clock can time the output lines");
ATTRIBUTE(kDIAcquisitionTypes,            12256, std::vector<tAcquisitionType>, "acquisition types of the input lines");
ATTRIBUTE(kDOAcquisitionTypes,            12257, std::vector<tAcquisitionType>, "generation types of the output lines");
ATTRIBUTE(kOption12362,                   12362, u32,       "always 0");
ATTRIBUTE(kOption12363,                   12363, u32,       "always 0");

// counters
ATTRIBUTE(kOption9035,                    9035,  u32,       "counter option");
ATTRIBUTE(kOption9506,                    9506,  u32,       "counter option");
ATTRIBUTE(kOption9036,                    9036,  double,    "counter option");
ATTRIBUTE(kOption10634,                   10634, tIntegers, "counter option");
ATTRIBUTE(kOption10635,                   10635, tIntegers, "counter option");
ATTRIBUTE(kOption12254,                   12254, tIntegers, "counter option");
ATTRIBUTE(kOption12255,                   12255, tIntegers, "counter option");
// From here on the counter options are 0 on these boards, so 0 is a regular answer and no sign of
// a failure.
ATTRIBUTE(kOption10654,                   10654, u32,       "counter option, 0 on these boards");
ATTRIBUTE(kOption10655,                   10655, u32,       "counter option, 0 on these boards");
ATTRIBUTE(kOption10656,                   10656, u32,       "counter option, 0 on these boards");
ATTRIBUTE(kOption10657,                   10657, u32,       "counter option, 0 on these boards");
ATTRIBUTE(kOption10658,                   10658, u32,       "counter option, 0 on these boards");
ATTRIBUTE(kOption12123,                   12123, u32,       "counter option, 0 on these boards");
ATTRIBUTE(kOption12138,                   12138, u32,       "counter option, 0 on these boards");
// clang-format on

}

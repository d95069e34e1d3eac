// The attributes of a task's clocks.
#pragma once

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/catalogue/common_values.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tQIOAIConvertTimebaseSource, sampleClockTimebase = 10284, timebase20MHz = 12537);
// Names a single kind of signal; kLinkedPulseKind uses it.
ENUMERATION(tSignal, convertPulse = 12530);
ENUMERATION(tExportAction, level = 10210, pulse = 10265);

ATTRIBUTE(kTimingType,                 4935,  tSampleTimingType,       "what times the samples");
ATTRIBUTE(kAcquisitionType,            4864,  tAcquisitionType,        "finite, continuous or single point");
// Needs 64 bits for long tasks: at 1 MHz a 32-bit count would run over after about 4295 s, some 72
// minutes.
ATTRIBUTE(kSamplesPerChannel,          4880,  u64,                     "samples per channel of a finite task");

// sample clock
ATTRIBUTE(kSampleClockRate,            4932,  double,                  "rate of the sample clock, in Hz");
ATTRIBUTE(kMaximumSampleRate,          8904,  double,                  "highest sample rate of this task, in Hz");
ATTRIBUTE(kSampleClockSource,          6226,  tText,                   "source terminal of the sample clock");
ATTRIBUTE(kSampleClockEdge,            4865,  tEdge,                   "edge of the sample clock");
// The rate is the timebase rate over this whole number, so not every rate can be met exactly. From
// 20 MHz, a divisor of 2000 gives 10 kHz, but 3 kHz would need 6666.67; with 6667 the rate becomes
// about 2999.85 Hz.
ATTRIBUTE(kSampleClockDivisor,         6379,  u32,                     "divisor of the sample clock timebase");
ATTRIBUTE(kSampleClockTerminal,        12059, tText,                   "terminal that carries the task's sample clock");
ATTRIBUTE(kSampleClockDestinations,    5731,  tTexts,                  "terminals that get the sample clock");
ATTRIBUTE(kSampleClockExportAction,    6251,  tExportAction,           "exported signal: start of a scan, or all of it");
ATTRIBUTE(kSimultaneousUpdate,         8608,  u32,                     "whether on-demand writes update all channels at once");
ATTRIBUTE(kTimebaseRate,               4867,  double,                  "rate of the sample clock timebase, in Hz");
ATTRIBUTE(kTimebaseSource,             4872,  tText,                   "source terminal of the sample clock timebase");
ATTRIBUTE(kTimebaseEdge,               6380,  tEdge,                   "edge of the sample clock timebase");
// Concerns the 20 MHz timebase, which need not be the one that kTimebaseSource selects for the
// sample clock.
ATTRIBUTE(kTimebaseDestinations,       5719,  tTexts,                  "terminals that get the 20 MHz timebase");

// reference clock
ATTRIBUTE(kReferenceClockSource,       4886,  tText,                   "source terminal of the reference clock");
ATTRIBUTE(kReferenceClockRate,         4885,  double,                  "rate of the reference clock, in Hz");
ATTRIBUTE(kReferenceClockDestinations, 8814,  tTexts,                  "terminals that get the reference clock");

// convert clock
ATTRIBUTE(kConvertClockRate,           6216,  double,                  "rate of the convert clock, in Hz");
ATTRIBUTE(kMaximumConvertRate,         8905,  double,                  "highest convert rate of this task, in Hz");
ATTRIBUTE(kConvertClockSource,         5378,  tText,                   "source terminal of the convert clock");
ATTRIBUTE(kConvertClockEdge,           6227,  tEdge,                   "edge of the convert clock");
ATTRIBUTE(kConvertClockDivisor,        4917,  u32,                     "divisor of the convert clock timebase");
// Selects what kConvertClockDivisor divides. With timebase20MHz, a divisor of 200 gives 100 kHz;
// with sampleClockTimebase the convert rate also depends on the sample clock's timebase.
ATTRIBUTE(kConvertClockTimebase,       4921,  tQIOAIConvertTimebaseSource, "timebase of the convert clock");
// The number has no meaning without kConvertDelayUnits, so read and change the two together.
ATTRIBUTE(kConvertDelay,               4887,  double,                  "delay from the sample clock to the first conversion");
ATTRIBUTE(kConvertDelayUnits,          4868,  tDigitalWidthUnits,      "unit of the delay to the first conversion");
ATTRIBUTE(kConvertClockDestinations,   5767,  tTexts,                  "terminals that get the convert clock");
ATTRIBUTE(kConvertClockPolarity,       5768,  tPolarity,               "polarity of the convert clock");
ATTRIBUTE(kHoldCompleteDestinations,   6381,  tTexts,                  "terminals that get the hold-complete event");
ATTRIBUTE(kHoldCompletePolarity,       6382,  tPolarity,               "polarity of the hold-complete event");
// The value for none is the largest u32, with all bits set, because 0 is not set apart as empty.
// Check for it before using the number or kLinkedPulseKind.
ATTRIBUTE(kLinkedPulse,                8784,  u32,                     "linked pulse; 4294967295 for none");
ATTRIBUTE(kLinkedPulseKind,            8783,  tSignal,                 "kind of the linked pulse");
ATTRIBUTE(kTimingControllerTime,       9556,  double,                  "time handed to the timing settings, in seconds");

// single-point timing
ATTRIBUTE(kNextSampleWaitCount,        8941,  u32,                     "wait for the next sample clock: count, 10 at least");
// Works together with kNextSampleWaitFlag: that one asks for the check for late reads, this one
// makes a late read a mere warning.
ATTRIBUTE(kNextSampleWaitOption,       8942,  u32,                     "wait for the next sample clock: a late read only warns");
ATTRIBUTE(kNextSampleWaitMode,         8943,  tWaitMode,               "wait for the next sample clock: how to wait");
ATTRIBUTE(kNextSampleWaitFlag,         8985,  u32,                     "wait for the next sample clock: check for late reads");

// no effect
ATTRIBUTE(kOption10592,                10592, i32,                     "no effect");
ATTRIBUTE(kOption12540,                12540, u32,                     "no effect");
// clang-format on

}

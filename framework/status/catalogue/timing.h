// The status codes of clocks and their rates.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kScanRateTooHigh,               -200081, "The sample clock is too fast for the convert clock");
STATUS_CODE(kTimebaseRateNeededForRate,     -200132, "The rate cannot be set unless the rate of the external timebase is declared");
STATUS_CODE(kTimebaseRateNeededForDelay,    -200149, "The delay cannot be set unless the rate of the external timebase is declared");
STATUS_CODE(kTooManySamples,                -200306, "More samples are requested than the board can count");
STATUS_CODE(kTimebaseRateConflict,          -200308, "The source of the timebase does not have this rate");
STATUS_CODE(kSampleRateTooHigh,             -200332, "The sample clock is too fast");
STATUS_CODE(kConvertRateTooHigh,            -200335, "The convert clock is too fast for its timebase");
STATUS_CODE(kConvertDelayTooShort,          -200336, "The delay to the first conversion is too short");
STATUS_CODE(kConvertDelayTooLong,           -200337, "The delay to the first conversion is too long");
STATUS_CODE(kDelayWithExternalConvertClock, -200435, "An external convert clock allows no delay to the first conversion");
STATUS_CODE(kInvalidTimeout,                -200453, "The timeout is invalid; it must be -1, or 0 or more seconds");
STATUS_CODE(kSampleClockTimedOut,           -200475, "The sample clock did not arrive before the timeout");
STATUS_CODE(kUpdateRateTooHigh,             -200490, "The sample rate cannot be changed that far while the task runs");
STATUS_CODE(kReferenceClockRateNeeded,      -200735, "The rate of an external reference clock must be declared");
STATUS_CODE(kReferenceClockRateConflict,    -200744, "The reference clock does not have this rate");
STATUS_CODE(kSinglePointNeedsSampleClock,   -200997, "Single-point timing needs a sample clock");
STATUS_CODE(kExternalClockRateConflict,     -201002, "The declared rate is not that of the clock at the source terminal");
STATUS_CODE(kPulseNeedsConvertRate,         -201096, "The pulse of each conversion needs a convert clock whose rate is known");
STATUS_CODE(kMissedSampleClock,             -209802, "The sample clock occurred before the wait began");
STATUS_CODE(kMissedSampleClockWarning,      209802,  "The sample clock occurred before the wait began");
STATUS_CODE(kAboveSpecifiedRate,            200011,  "The converter is faster than its accuracy is specified for");
STATUS_CODE(kAboveSettlingRate,             200012,  "The conversions follow each other faster than the input is specified to settle");
STATUS_CODE(kSampleRateTooLow,              200017,  "The sample clock cannot be that slow; it runs at its lowest rate");
STATUS_CODE(kConvertRateTooLow,             200018,  "The convert clock cannot be that slow; it runs at its lowest rate");
STATUS_CODE(kUpdateRateTooLow,              200027,  "The update rate is below the lowest rate, which is used instead");
STATUS_CODE(kAboveFilteredRate,             200038,  "The converter may not settle while the filter is on");
// clang-format on

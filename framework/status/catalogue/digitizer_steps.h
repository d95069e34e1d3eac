// The status codes of the calibration steps of the first digitizer family.
#pragma once
#include "framework/status/code.h"
// clang-format off
STATUS_CODE(kNeedsTwoChannels,             -224101, "The trigger times can be calibrated only on a digitizer with two channels");
STATUS_CODE(kCalibrationListTooShort,      -224109, "A list that the step of the calibration needs is missing or too short");
STATUS_CODE(kImmediateTriggerMisplaced,    -224117, "The immediate trigger lies outside the part of the record where it is expected");
STATUS_CODE(kCalSourceReadsReversed,       -234103, "The high level of the calibration source does not read above its low level");
STATUS_CODE(kTdcRecordsTimedOut,           -234105, "The records for the time-to-digital converter did not arrive in time");
STATUS_CODE(kTdcHasNoSpan,                 -234106, "The time-to-digital converter gives the same value for every record");
STATUS_CODE(kTriggerMidOutOfLimits,        -234108, "The mid code of the trigger DAC is outside its limits");
STATUS_CODE(kTriggerRangeOutOfLimits,      -234109, "The range of the trigger DAC is outside its limits");
STATUS_CODE(kActualRangeInvalid,           -234116, "The measured input range is below the nominal one, or more than twice as large");
STATUS_CODE(kCalSourceSaturates,           -234117, "The calibration source saturates the converter");
STATUS_CODE(kTestToneNotComparable,        -234118, "The record of the test tone cannot be compared with its reference");
STATUS_CODE(kCapacitanceNotMatched,        -234119, "The matching of the input capacitance did not converge");
STATUS_CODE(kStimulusFrequencyNotNominal,  -200156, "The stated frequency of the stimulus is not the nominal one of the oscillator");
STATUS_CODE(kStimulusNotDetected,          -200441, "The stimulus is missing, too small or of another frequency");
STATUS_CODE(kOscillatorNotAdjustable,      -200442, "The oscillator cannot be brought within 100 Hz of the stimulus");
STATUS_CODE(kReferenceReadingInvalid,      -200446, "The reading of the external reference does not fit its stated voltage");
STATUS_CODE(kCalSourceSaturatesWarning,    234102,  "The calibration source saturates the converter, so the gain of the range may be inaccurate");
STATUS_CODE(kOffsetNotAdjustableWarning,   234103,  "The offset DAC leaves a large residual offset");
STATUS_CODE(kActualRangeInvalidWarning,    234104,  "The measured input range is below the nominal one, or more than twice as large");
STATUS_CODE(kOffsetDacOutOfLimitsWarning,  234105,  "The offset DAC cannot reach an end of the input range");
// clang-format on

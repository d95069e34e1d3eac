// The status codes of a digitizer's calibration manager and of the steps of the lab board's scope.
#pragma once
#include "framework/status/code.h"
// clang-format off
STATUS_CODE(kNoSuchCalibrationChannel,    -224100, "The calibration names a channel that the digitizer does not have");
STATUS_CODE(kNoCalibrationTask,           -224102, "The calibration has no task");
STATUS_CODE(kAttributeHandlerNotBound,    -224103, "The attributes of the calibration are not bound to a task");
STATUS_CODE(kUnknownCalibrationScope,     -224104, "The scope of a calibration's attribute is not channel, timing or device");
STATUS_CODE(kNoEepromMap,                 -224105, "The digitizer has no EEPROM map");
STATUS_CODE(kUnsupportedSampleBits,       -224106, "The resolution or the sample size of the digitizer is outside 1 to 32 bits");
STATUS_CODE(kCalibrationManagerInUse,     -224107, "The calibration manager has a device or an open session already");
STATUS_CODE(kCalibrationManagerNotReady,  -224108, "The calibration manager is not ready for this operation");
STATUS_CODE(kNoMegaPrimitive,             -224111, "The calibration has no runtime to acquire with");
STATUS_CODE(kUnsupportedSamples,          -224112, "The calibration cannot analyze samples of this width or rate");
STATUS_CODE(kUnknownFailurePolicy,        -224116, "The policy for failed sections is not one of 0 to 3");
STATUS_CODE(kResidualOffsetInvalid,       -224125, "The offset that remains is larger than the input range");
STATUS_CODE(kCalibrationDividesByZero,    -224126, "The calibration cannot compute a constant: its two points are too close together or in the wrong order, or the converter has no codes");
STATUS_CODE(kCalibrationRecordRefused,    -214101, "A record of the calibration was acquired with a warning");
STATUS_CODE(kOffsetDacOutOfLimits,        -234101, "The offset DAC is outside its limits");
STATUS_CODE(kAttenuatorNotCompensated,    -234104, "The calibration of the attenuator's capacitance did not converge");
STATUS_CODE(kNoTriggerCrossing,           -234107, "The record does not cross the trigger level");
STATUS_CODE(kInvalidCalibrationDate,      -234113, "The stored date of the calibration is invalid");
STATUS_CODE(kOffsetNotAdjustable,         -234115, "The offset DAC cannot bring the input to zero");
STATUS_CODE(kActualRangeTooSmall,         -234121, "The measured input range is too far below the nominal one");
STATUS_CODE(kActualRangeTooLarge,         -234127, "The measured input range is too far above the nominal one");
STATUS_CODE(kNoTaskToRead,                -200092, "The calibration has no task with the input that it has to read");
STATUS_CODE(kUnknownCalibrationArea,      -200438, "The calibration is neither the self-calibration (0) nor the external one (1)");
STATUS_CODE(kUnknownCloseAction,          -200440, "A session is closed with commit (0) or cancel (1)");
STATUS_CODE(kRangeAdjustmentUnfinished,   -200443, "The range adjustment has its first reference, but not its second");
STATUS_CODE(kUnknownCalibrationChannel,   -200444, "The digitizer has no channel of this name");
STATUS_CODE(kExternalCalibrationPartial,  -201147, "The stored external calibration is of another revision, so all of its steps have to run");
STATUS_CODE(kSectionNotCalibrated,        234101,  "A step of the calibration failed, and its constants were cleared or left as they were");
STATUS_CODE(kAcquisitionWarning200004,    200004,  "The digitizer warns about the record that it acquired");
STATUS_CODE(kAcquisitionWarning200005,    200005,  "The digitizer warns about the record that it acquired");
// clang-format on

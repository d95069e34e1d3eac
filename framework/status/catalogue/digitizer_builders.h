// The status codes with which a digitizer's builders refuse settings.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kTriggerTypeNotSupported,       -200070, "The device does not have this type of start trigger");
STATUS_CODE(kChannelBeyondDevice,           -200099, "The device does not have so many channels");
STATUS_CODE(kReferenceExportWithTimebase,   -200374, "The reference clock can be exported only while the sample clock timebase is the onboard clock");
STATUS_CODE(kReferenceWithTimebase,         -200383, "A reference clock cannot be used together with an external sample clock timebase");
STATUS_CODE(kFirstRecordTooHigh,            -200410, "The first record to fetch is not among those that are acquired");
STATUS_CODE(kACCouplingAt50Ohm,             -200411, "AC coupling cannot be used with an input impedance of 50 ohms");
STATUS_CODE(kRecordsDoNotFit,               -200413, "The records do not fit into the onboard memory; ask for fewer or shorter ones");
STATUS_CODE(kTimebaseSourceNotSupported,    -200414, "An external sample clock timebase must come from ClkIn or PXI_Star");
STATUS_CODE(kRisingHysteresisTooLarge,      -200421, "The trigger level less the hysteresis is below the input range of the trigger's source");
STATUS_CODE(kTriggerLevelOutsideRange,      -200422, "The trigger level must lie within the input range of the trigger's source");
STATUS_CODE(kTriggerWindowOutsideRange,     -200423, "The trigger window must lie within the input range of the trigger's source");
STATUS_CODE(kFallingHysteresisTooLarge,     -200425, "The trigger level plus the hysteresis is above the input range of the trigger's source");
STATUS_CODE(kTriggerImpedanceNotSupported,  -200426, "The external trigger input does not have this impedance");
STATUS_CODE(kReferenceRateNotSupported,     -200427, "The device cannot lock to a reference clock of this rate");
STATUS_CODE(kCouplingOfExternalTriggerOnly, -200548, "Only the external trigger input has this trigger coupling");
STATUS_CODE(kInputLimitsTooHigh,            -200577, "The limits are too high for the input; lower the maximum, or move the limits closer to 0");
STATUS_CODE(kInputSpanTooLarge,             -200579, "The limits are further apart than the largest input range; lower the maximum or raise the minimum");
STATUS_CODE(kInputLimitsTooLow,             -200580, "The limits are too low for the input; raise the minimum, or move the limits closer to 0");
STATUS_CODE(kPhaseDelayWithoutReference,    -200581, "The sample clock can be delayed only with a reference clock or an external timebase");
STATUS_CODE(kExtCalMapTooNew,               -201143, "The constants of the external calibration need a newer driver");
STATUS_CODE(kSelfCalMapTooNew,              -201144, "The constants of the self-calibration need a newer driver");
STATUS_CODE(kExtCalMapTooOld,               -201145, "The constants of the external calibration are too old for this driver; calibrate the device");
STATUS_CODE(kSelfCalMapTooOld,              -201146, "The constants of the self-calibration are too old for this driver; run a self-calibration");
STATUS_CODE(kDigitalTriggerOnAnalogInput,   -214204, "An analog input cannot be the source of a digital trigger");
STATUS_CODE(kAcquisitionKindNotSupported,   -214209, "The digitizer does not have this kind of acquisition");
STATUS_CODE(kProcessingNotSupported,        -214232, "The digitizer has no onboard processing, or none of this kind with these settings");
STATUS_CODE(kClockExportWithProcessing,     -214238, "The sample clock cannot be exported while onboard processing is in use");
STATUS_CODE(kDividedClockExport,            -214245, "The device exports its sample clock only at the full rate of the timebase");
STATUS_CODE(kNoLockToReference,             -214247, "The digitizer cannot lock to a reference clock");
STATUS_CODE(kFetchDataTypeNotSupported,     -224211, "Samples cannot be fetched in this data type");
STATUS_CODE(kTestToneTooHigh,               -224220, "The frequency of the test tone must be at most half its base frequency");
STATUS_CODE(kTestToneNotPositive,           -224221, "The frequency of the test tone must be above 0");
STATUS_CODE(kTestToneDutyAbove100,          -224222, "The duty cycle of the test tone must be at most 100 percent");
STATUS_CODE(kTestToneDutyBelow0,            -224223, "The duty cycle of the test tone must be at least 0 percent");
STATUS_CODE(kPowerClockTooHigh,             -224225, "The frequency of the power clock must be at most half its base frequency");
STATUS_CODE(kPowerClockNotPositive,         -224226, "The frequency of the power clock must be above 0, or 0 to switch it off");
STATUS_CODE(kPowerClockDutyAbove100,        -224227, "The duty cycle of the power clock must be at most 100 percent");
STATUS_CODE(kPowerClockDutyBelow0,          -224228, "The duty cycle of the power clock must be at least 0 percent");
STATUS_CODE(kNoOffsetDacCode,               -224229, "The calibration constants give no code for the offset DAC");
STATUS_CODE(kUnknownEdgeCondition,          -224230, "The condition of an edge trigger must be the low threshold, the high threshold or hysteresis");
STATUS_CODE(kCalSignalWithGround,           -224231, "A calibration signal cannot be used while a channel is coupled to ground");
STATUS_CODE(kNoThresholdDacCode,            -224232, "The calibration constants give no code for the trigger threshold");
STATUS_CODE(kTriggerDelayTooDeep,           -224233, "The calibrated trigger delay is longer than the device can delay its samples");
// clang-format on

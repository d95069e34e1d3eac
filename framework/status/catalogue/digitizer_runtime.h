// The status codes of a digitizer's acquisitions and fetches.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kDirectTransferRefused,   -50350,  "The device cannot transfer samples directly into this buffer");
STATUS_CODE(kAcquisitionIncomplete,   200029,  "The timeout passed before the record was complete; it is returned as it is");
STATUS_CODE(kAcquisitionTimedOut,     -200221, "The acquisition did not end before the timeout");
STATUS_CODE(kReadBeforeStart,         -200277, "The position and the offset name a sample before the first one of the record");
STATUS_CODE(kFetchTimedOut,           -200284, "The samples were not acquired before the timeout. Check the trigger, or wait longer");
STATUS_CODE(kChannelNotAcquired,      -213402, "The channel took no part in the acquisition");
STATUS_CODE(kAlreadyTriggered,        -213404, "The software trigger came after the hardware had triggered");
STATUS_CODE(kRisNotPossible,          -223403, "Random-interleaved sampling is not possible with these settings");
STATUS_CODE(kThreadNotResponding,     -223404, "An acquisition thread did not start, or did not stop in time");
STATUS_CODE(kNoDevicePrimitive,       -223408, "The runtime has no primitive for the digitizer");
STATUS_CODE(kUnknownControlCode,      -223421, "The supervisor does not know this control code");
STATUS_CODE(kNoRecordInfo,            -223424, "The device gave no information on the record");
STATUS_CODE(kNoRecordTimeOffset,      -223425, "The device gave no time offset for the record");
STATUS_CODE(kPrimitiveNotInitialized, -223437, "The digitizer's primitive is not initialized");
STATUS_CODE(kNotRecordWise,           -223442, "These records and channels cannot be fetched with one request for each record");
STATUS_CODE(kTransferStalled,         -228858, "The transfer of the samples did not end within ten seconds");
// clang-format on

// The status codes of output channels and of their transfers.
#pragma once

#include "framework/status/code.h"

// clang-format off
STATUS_CODE(kPhysicalChannelUsedTwice,     -200371, "The task uses this physical channel already");
STATUS_CODE(kChannelsNotConsecutive,       -200219, "The channels of this device have to follow each other in ascending order");
STATUS_CODE(kExternalReferenceNeedsValue,  -200540, "The value of an external reference must be declared");
STATUS_CODE(kExternalOffsetNeedsValue,     -201502, "The value of an external offset must be declared");
STATUS_CODE(kLimitsBeyondOffsetReference,  -200866, "The limits lie outside what this reference and this offset can put out");
STATUS_CODE(kLimitsNeedOffsetOrReference,  -200867, "The limits lie outside what this reference can put out; set an offset or another reference");
STATUS_CODE(kLimitsBeyondReference,        -200868, "The limits lie outside what this reference can put out");
STATUS_CODE(kLimitsNeedExternalReference,  -200869, "With this offset no internal reference reaches the limits; change the offset or use an external reference");
STATUS_CODE(kLimitsBeyondOffset,           -200870, "With this offset no reference reaches the limits");
STATUS_CODE(kLimitsBeyondOffsetRange,      -200871, "The limits lie outside what this range and this offset can put out");
STATUS_CODE(kLimitsNeedOffsetOrRange,      -200872, "The limits lie outside this range; set an offset or another range");
STATUS_CODE(kLimitsBeyondRange,            -200873, "The limits lie outside this range");
STATUS_CODE(kGroundNotAllowed,             -200669, "The reference cannot be connected to ground unless that was allowed beforehand");
STATUS_CODE(kGroundCannotChangeNow,        -200971, "The reference cannot be connected to ground or released at this time");
STATUS_CODE(kSimultaneousNeedsOnDemand,    -200831, "Only on-demand output can ask for a simultaneous update");
STATUS_CODE(kAboveUpdateRate,              200040,  "The output may not settle between two updates");

STATUS_CODE(kMemoryMappedNeedsImmediate,   -200169, "Memory-mapped updates cannot use this transfer mechanism");
STATUS_CODE(kMemoryMappedNeedsSoftware,    -200830, "Memory-mapped updates cannot be timed by hardware or be simultaneous");
STATUS_CODE(kMemoryMappedWithSinglePoint,  -200995, "Memory-mapped updates cannot have single-point timing");
STATUS_CODE(kOnboardNeedsRegeneration,     -200656, "Output from onboard memory only needs regeneration");
STATUS_CODE(kOnboardExcludesImmediate,     -200819, "Output from onboard memory only cannot use immediate transfer");
STATUS_CODE(kOnboardMemoryTooSmall,        -200341, "The buffer does not fit into the onboard memory");
STATUS_CODE(kSinglePointNeedsImmediate,    -200996, "Single-point timing needs immediate transfer");
STATUS_CODE(kBufferExcludesImmediate,      -200767, "Buffered output cannot use immediate transfer");
STATUS_CODE(kWriteWaitModeNeedsBuffer,     -200923, "The wait mode can be set only for a task with a buffer and a hardware clock, and not for single points");
STATUS_CODE(kUSBRequestsNeedBuffer,        -200454, "The size and the number of USB requests can be set only for an output with a buffer");
STATUS_CODE(kSamplesNotWholeWords,         -200692, "The samples of all channels have to be a multiple of what the device transfers at once");
STATUS_CODE(kBufferNotWholeWords,          -200693, "The buffer of all channels has to be a multiple of what the device transfers at once");
STATUS_CODE(kBlockNotWholeWords,           -200917, "A transfer block has to be a multiple of four bytes");
STATUS_CODE(kBufferBelowTransfer,          -200294, "Without regeneration the buffer has to hold at least one transfer");
// clang-format on

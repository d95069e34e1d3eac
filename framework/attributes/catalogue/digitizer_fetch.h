// The attributes that tell how samples are fetched from a digitizer's memory.
#pragma once

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/catalogue/analog_input.h"

namespace nZVTLXA100 {

// clang-format off
ENUMERATION(tReadRelativeTo, firstSample = 10424, currentReadPosition = 10425, referenceTrigger = 10426,
            firstPretriggerSample = 10427, mostRecentSample = 10428);
// The four fixed widths carry their own byte count as value, so twoBytes is 2 and eightBytes is 8.
// asStored = 1004 breaks that pattern: it must be sorted out before a value is used as a sample
// size, or a buffer would be reckoned at 1004 bytes a sample.
ENUMERATION(tHsdReadDataType, oneByte = 1, twoBytes = 2, fourBytes = 4, eightBytes = 8, asStored = 1004);
// Zero has no name here, so a zeroed variable of this type does not equal recordPointer.
ENUMERATION(tFetchRecordMode, recordPointer = 1);

ATTRIBUTE(kVerifyFetchOnCompile,   6628,  u32,                             "whether a compile also verifies the fetch");
ATTRIBUTE(kRecordBoundSwitch,      6604,  u32,                             "whether a fetch ignores the number of acquired records");
ATTRIBUTE(kFetchRelativeTo,        6410,  tReadRelativeTo,                 "fetch: position that the offset counts from");
// Signed, because the offset can reach back from the position that kFetchRelativeTo selects:
// referenceTrigger with -100 starts 100 samples before the trigger.
ATTRIBUTE(kFetchOffset,            6411,  i32,                             "fetch: offset, in samples");
ATTRIBUTE(kFetchFirstRecord,       4628,  u32,                             "fetch: first record");
// Signed for the sake of -1, while kFetchFirstRecord is unsigned. Test for -1 before mixing the
// two in arithmetic: converted to u32 it becomes 4294967295.
ATTRIBUTE(kFetchRecordCount,       4627,  i32,                             "fetch: number of records; -1 for all that remain");
ATTRIBUTE(kMaximumSamplesPerFetch, 6652,  u32,                             "fetch: most samples in one transfer");
// The limit in kMaximumSamplesPerFetch is u32 and this count is i32, so a plain comparison
// converts a negative count to a huge unsigned one.
ATTRIBUTE(kFetchSampleCount,       6525,  i32,                             "fetch: number of samples");
ATTRIBUTE(kFetchDataType,          6526,  tHsdReadDataType,                "fetch: data type");
ATTRIBUTE(kFetchTransferValue,     6501,  u32,                             "fetch: value handed to the transfer");
ATTRIBUTE(kFetchTransferMechanism, 6502,  tDataTransferActiveTransferMode, "fetch: transfer mechanism");
ATTRIBUTE(kSampleJustification,    6486,  tDataJustification,              "fetch: justification of samples");
ATTRIBUTE(kFetchRecordMode,        6605,  tFetchRecordMode,                "fetch: whether the record pointer is used");
ATTRIBUTE(kFetchInterleavedIQ,     6621,  u32,                             "fetch: whether I and Q come interleaved");
ATTRIBUTE(kFetchComponentCount,    6622,  i32,                             "fetch: components of a sample");
ATTRIBUTE(kFetchDirectTransfer,    6650,  u32,                             "fetch: whether samples may go straight into the caller's buffer");
// Matters where kFetchDirectTransfer lets samples go into the caller's buffer: with an alignment
// of 64, an address that is a multiple of 16 but not of 64 does not qualify.
ATTRIBUTE(kFetchBufferAlignment,   6651,  u32,                             "fetch: alignment that a direct transfer needs, in bytes");
ATTRIBUTE(kInterleaveChannels,     6633,  u32,                             "whether the channels are interleaved in memory");
ATTRIBUTE(kFetchStrategySwitch,    6656,  u32,                             "whether the channel count decides the fetch strategy");
// clang-format on

}

#pragma once
// Which samples a fetch takes from a digitizer, how they are transferred, and what they are converted to.

#include "plugin/settings/fields/digitizer/data_type.h"
#include "plugin/settings/fields/digitizer/signed_sample_count.h"

namespace nZVHSDR4QLR100 {

struct tGroupedFetchRecord {
    u32 relativeToCode = 0;
    u32 word4 = 0;
    signedSampleCount fetchOffset;
    u32 genericJustificationFlag = 0; // 1 for left-justified samples
    u32 firstRecord = 0, recordCount = 1;
    u32 fetchSampleCountA = 0;    // samples of a waveform
    u32 fetchSampleCountB = 0;    // samples to fetch of a record
    u32 fetchComponentCountA = 0; // sample counts are rounded down to a multiple of it
    u32 maxSamplesPerFetch = 4'194'304;
    u32 fetchComponentCountB = 1; // waveforms of a record: 2 when I and Q are split
    u32 rawResolutionBits = 0, readResolutionBits = 0;
    u32 fetchBytes = 0;
    u32 genericTransferValue = 0; // the hold-back count of a chunk
    u32 genericTransferModeFlag = 0;
    u32 fetchTuningWordA = 0; // 1 allows a transfer straight into the caller's buffer
    u32 fetchTuningWordB = 4; // the alignment of that buffer in bytes
    u32 reserved84 = 0;
    double samplePeriod = 0; // s
    u32 recordLength = 0;
    u32 word100 = 0, word104 = 0, word108 = 0, word112 = 0;
    u32 useRecordPointer = 0;
    tDataType rawDataType, readDataType;
    u32 interleavedChannelCount = 0; // channels in a frame of raw samples
    u32 waitModeCode = 0;
    u64 waitDelayNanoseconds = 1;
    u32 word168 = 0; // when set, fetches address channel 0
    u32 fetchStrategy = 2;

    void clearReserved() {
        reserved84 = 0;
        fetchOffset.clearReserved();
        rawDataType.clearReserved();
        readDataType.clearReserved();
    }
};
static_assert(sizeof(tGroupedFetchRecord) == 176);
static_assert(offsetof(tGroupedFetchRecord, relativeToCode) == 0);
static_assert(offsetof(tGroupedFetchRecord, fetchOffset) == 8);
static_assert(offsetof(tGroupedFetchRecord, genericJustificationFlag) == 24);
static_assert(offsetof(tGroupedFetchRecord, firstRecord) == 28);
static_assert(offsetof(tGroupedFetchRecord, recordCount) == 32);
static_assert(offsetof(tGroupedFetchRecord, fetchSampleCountA) == 36);
static_assert(offsetof(tGroupedFetchRecord, fetchSampleCountB) == 40);
static_assert(offsetof(tGroupedFetchRecord, fetchComponentCountA) == 44);
static_assert(offsetof(tGroupedFetchRecord, maxSamplesPerFetch) == 48);
static_assert(offsetof(tGroupedFetchRecord, fetchComponentCountB) == 52);
static_assert(offsetof(tGroupedFetchRecord, rawResolutionBits) == 56);
static_assert(offsetof(tGroupedFetchRecord, readResolutionBits) == 60);
static_assert(offsetof(tGroupedFetchRecord, fetchBytes) == 64);
static_assert(offsetof(tGroupedFetchRecord, genericTransferValue) == 68);
static_assert(offsetof(tGroupedFetchRecord, genericTransferModeFlag) == 72);
static_assert(offsetof(tGroupedFetchRecord, fetchTuningWordA) == 76);
static_assert(offsetof(tGroupedFetchRecord, fetchTuningWordB) == 80);
static_assert(offsetof(tGroupedFetchRecord, samplePeriod) == 88);
static_assert(offsetof(tGroupedFetchRecord, recordLength) == 96);
static_assert(offsetof(tGroupedFetchRecord, useRecordPointer) == 116);
static_assert(offsetof(tGroupedFetchRecord, rawDataType) == 120);
static_assert(offsetof(tGroupedFetchRecord, readDataType) == 136);
static_assert(offsetof(tGroupedFetchRecord, interleavedChannelCount) == 152);
static_assert(offsetof(tGroupedFetchRecord, waitModeCode) == 156);
static_assert(offsetof(tGroupedFetchRecord, waitDelayNanoseconds) == 160);
static_assert(offsetof(tGroupedFetchRecord, fetchStrategy) == 172);

}

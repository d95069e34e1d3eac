#pragma once
// How many samples a digitizer takes around its trigger, and in which form. The K settings hold this block, and the U
// settings a copy. A word that only the board interprets is named after its offset, here and in the other blocks.

#include "plugin/settings/fields/digitizer/signed_sample_count.h"

namespace nZVHSDR4QLR100 {

struct tGroupedAcquisitionRecord {
    u32 timebaseDivisor = 1;
    u32 word4 = 0, word8 = 10001, word12 = 10000, word16 = 100000, word20 = 100000;
    u64 recordsToAcquire = 1;
    u32 postTriggerSamples = 512, preTriggerSamples = 512;
    signedSampleCount calibratedTriggerDelay, userTriggerDelay;
    u64 word72 = 0, word80 = 0;
    u32 transferSampleBytes = 2, ospSampleBytesCopy = 4;
    u32 word96 = 4, word100 = 1;
    u32 dataModeSet = 0;
    u32 word108 = 1, word112 = 0, word116 = 0;
    u32 dataModeCode = 0;
    u32 sampleSizeCode = 0; // 0 for 8 bits, 1 for 16
    u32 word128 = 1, word132 = 1, word136 = 1, word140 = 0;
    u32 interleaveFactor = 1, interleaveFactorA = 1;
    u32 word152 = 1;
    u32 interleaveFactorB = 1;
    u32 word160 = 0, reserved164 = 0;
    u64 word168 = 1, word176 = 1;
    u32 triggerDelayOspRequest = 0;
    u32 reserved188 = 0;
    signedSampleCount pipelineReferenceDelay;
    u32 word208 = 1, word212 = 1, word216 = 0, word220 = 800, word224 = 512, word228 = 1, word232 = 1;
    u32 reserved236 = 0;

    void clearReserved() {
        reserved164 = reserved188 = reserved236 = 0;
        calibratedTriggerDelay.clearReserved();
        userTriggerDelay.clearReserved();
        pipelineReferenceDelay.clearReserved();
    }
};
static_assert(sizeof(tGroupedAcquisitionRecord) == 240);
static_assert(offsetof(tGroupedAcquisitionRecord, timebaseDivisor) == 0);
static_assert(offsetof(tGroupedAcquisitionRecord, recordsToAcquire) == 24);
static_assert(offsetof(tGroupedAcquisitionRecord, postTriggerSamples) == 32);
static_assert(offsetof(tGroupedAcquisitionRecord, preTriggerSamples) == 36);
static_assert(offsetof(tGroupedAcquisitionRecord, calibratedTriggerDelay) == 40);
static_assert(offsetof(tGroupedAcquisitionRecord, userTriggerDelay) == 56);
static_assert(offsetof(tGroupedAcquisitionRecord, transferSampleBytes) == 88);
static_assert(offsetof(tGroupedAcquisitionRecord, ospSampleBytesCopy) == 92);
static_assert(offsetof(tGroupedAcquisitionRecord, dataModeSet) == 104);
static_assert(offsetof(tGroupedAcquisitionRecord, dataModeCode) == 120);
static_assert(offsetof(tGroupedAcquisitionRecord, sampleSizeCode) == 124);
static_assert(offsetof(tGroupedAcquisitionRecord, interleaveFactor) == 144);
static_assert(offsetof(tGroupedAcquisitionRecord, interleaveFactorA) == 148);
static_assert(offsetof(tGroupedAcquisitionRecord, interleaveFactorB) == 156);
static_assert(offsetof(tGroupedAcquisitionRecord, triggerDelayOspRequest) == 184);
static_assert(offsetof(tGroupedAcquisitionRecord, pipelineReferenceDelay) == 192);

}

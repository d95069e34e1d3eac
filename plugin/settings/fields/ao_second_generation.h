#pragma once
// Analog output on boards that take all channels of a task at once, and the output settings that others share.

#include "plugin/settings/fields/ao_first_generation.h"

namespace nZVQLR100 {

struct tAORefactorDACEntry : tDACSetup {
    tGeneralIdentifier identifier;

    template <class List> void external(List& list) {
        tDACSetup::external(list);
        list(identifier);
    }
};

struct tAORefactorDACFields {
    std::vector<tAORefactorDACEntry> channels; // in the order of the task
    u32 v1 = 0xFFFFFFFF, v2 = 0xFFFFFFFF, v3 = 0xFFFFFFFF;

    template <class List> void external(List& list) {
        list(channels);
        list(v1, v2, v3);
    }
};

struct tAOImmedTransferFields {
    u32 mode = 0;
    u32 value8608 = 0; // of that attribute
    u32 zero = 0;
    u32 dacPrimitive = kNoPrimitive, timingPrimitive = kNoPrimitive;
    std::string factoryClassName;
    u32 writerMode = 0;

    template <class List> void external(List& list) {
        list(mode, value8608, zero);
        list(dacPrimitive, timingPrimitive, factoryClassName, writerMode);
    }
};

struct tAOInterruptTransferFields {
    u64 totalBytes = 0;
    u32 transferSize = 0;
    u32 granularity = 0;
    u32 constantWord = 0; // 100000 in every transfer
    i32 continuous = 0;
    u32 onboardOnly = 0;
    u32 fifoFill = 0;
    u32 fillUntilNotFull = 0;
    u32 timingPrimitive = kNoPrimitive, streamPrimitive = kNoPrimitive;
    std::string name;

    template <class List> void external(List& list) {
        list(totalBytes, transferSize, granularity, constantWord, continuous, onboardOnly, fifoFill, fillUntilNotFull);
        list(timingPrimitive, streamPrimitive, name);
    }
};

struct tAOWaitForNextSampleClockFields {
    u32 value8941 = 100, value8942 = 0; // of these attributes
    i32 waitMode = 1;
    u32 timingPrimitive = kNoPrimitive;
    u32 writerMode = 0;

    template <class List> void external(List& list) {
        list(value8941, value8942, waitMode);
        list(timingPrimitive, writerMode);
    }
};

struct tOutputDMATransferFields {
    i32 continuous = 0;
    u32 onboardOnly = 0;
    i32 d3 = 1;
    u32 d4 = 0;
    u32 dmaValue1 = 0xFFFFFFFF, dmaValue2 = 0xFFFFFFFF; // as the DMA expert answers them
    u32 timingPrimitive = kNoPrimitive;
    tGeneralIdentifier identifier;
    u32 bytesPerSample = 0xFFFFFFFF;

    template <class List> void external(List& list) {
        list(continuous, onboardOnly, d3, d4);
        list(dmaValue1, dmaValue2, timingPrimitive, identifier, bytesPerSample);
    }
};

struct tOutputTimingRecord {
    u32 r1 = 0, r2 = 0, r3 = 0, r4 = 0;
    i32 r5 = 0, r6 = 1, r7 = 1, r8 = 0, r9 = 1, r10 = 0;
    u32 r11 = 2;
    i32 r12 = 0, r13 = 0, r14 = 0;
    u32 r15 = 1;
    i32 r16 = 0;
    u32 r17 = 0;
    std::vector<u32> words;
    u32 r18 = 1, r19 = 0, r20 = 0, r21 = 0;
    u64 r22 = 0;
    u32 r23 = 0;
    i32 r24 = 0;
    u32 r25 = 0, r26 = 0;

    template <class List> void external(List& list) {
        list(r1, r2, r3, r4, r5, r6, r7, r8, r9, r10, r11, r12, r13, r14, r15, r16, r17, words, r18, r19, r20, r21, r22,
             r23, r24, r25, r26);
    }
};

struct tOutputTimingControllerFields {
    tOutputTimingRecord record;
    tGeneralIdentifier identifier;
    u32 t1 = 0xFFFFFFFF, t2 = 0, t3 = 0, t4 = 0;

    template <class List> void external(List& list) {
        list(record);
        list(identifier, t1, t2, t3, t4);
    }
};

}

#pragma once
// How analog-input samples travel from the board to the task: read one scan at a time, by interrupt, or by DMA.

#include "framework/platform/fixed_time.h"
#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"

namespace nZVQLR100 {

// What a read without a buffer does while the FIFO is empty.
struct tAIReadWaitMode {
    static constexpr u32 kGiveUp = 0, kPoll = 1, kBlock = 2, kYield = 3;
};

// Reads on demand, or at the next sample clock ("wfnsc").
struct tAIImmediateTransferFields {
    u64 processID = 0; // of the configuring process when the transfer runs inside it
    u32 softwareTimed = 1;
    u32 wfnscFlag = 0, wfnscCount = 100, wfnscOption = 0;
    u32 waitForNextSampleClock = 0;
    u32 readWaitMode = tAIReadWaitMode::kPoll;
    u32 fixed8 = 0xFFFFFFFF, fixed9 = 4;
    tFixedTime sampleInterval; // 0 on demand
    u32 fixed11 = 1;
    u32 bytesPerScan = 0;
    u32 fifoWord0 = 0, fifoWord1 = 0, fifoWord2 = 0, fifoWord3 = 0, fifoWordsValid = 0;
    u32 linkedResource = 0xFFFFFFFF, linkedResourceKind = 0;
    tGeneralIdentifier identifier;
    u32 fixed21 = 0;
    u32 devicePropertyFlag = 0;

    template <class List> void external(List& list) {
        list(processID, softwareTimed, wfnscFlag, wfnscCount, wfnscOption, waitForNextSampleClock, readWaitMode, fixed8,
             fixed9, fifoWord0, fifoWord1, fifoWord2, fifoWord3, fifoWordsValid, linkedResource, linkedResourceKind,
             sampleInterval, fixed11, bytesPerScan, fixed21, devicePropertyFlag, identifier);
    }
};

struct tAIInterruptTransferFields {
    tGeneralIdentifier identifier;
    u32 bufferPrimitiveID = kNoPrimitive; // the kernel-mode stream that the interrupts fill
    u32 fifoPrimitiveID = kNoPrimitive;

    template <class List> void external(List& list) { list(bufferPrimitiveID, fifoPrimitiveID, identifier); }
};

struct tAI_DMATransferFields {
    u32 endpointValue = 0;
    tGeneralIdentifier identifier, endpointIdentifier;
    u32 fifoPrimitiveID = kNoPrimitive;
    u32 dmaValue1 = kNoPrimitive, dmaValue2 = kNoPrimitive; // the stream's primitives: on the kernel side and here
    u32 dmaFlag = 0, dmaMode = 0;
    u32 devicePropertyFlag = 0;
    u32 sampleWidth = 0;

    template <class List> void external(List& list) {
        list(endpointValue, identifier, endpointIdentifier, fifoPrimitiveID, dmaValue1, dmaValue2, dmaFlag, dmaMode,
             devicePropertyFlag, sampleWidth);
    }
};

// The board's FIFO, which every way of transfer uses.
struct tAIDeviceFIFOFields {
    i32 requestCondition = 0, secondaryCondition = 0;
    u32 transferThreshold = 1; // of interrupts
    u32 dmaWordCount = 0, dmaOption = 0;
    u32 fixed6 = 0xFFFFFFFF;
    tGeneralIdentifier identifier;

    template <class List> void external(List& list) {
        list(requestCondition, secondaryCondition, transferThreshold, dmaWordCount, dmaOption, fixed6, identifier);
    }
};

// Reads that wait for the next sample clock.
struct tAI_WFNSCFields {
    tGeneralIdentifier identifier;
    u32 wfnscOption = 0;
    u32 wfnscWaitMode = 1; // coded unlike `readWaitMode`: 0 block, 1 poll, 2 yield, 3 sleep
    u32 wfnscCount = 100;
    u32 fixed5 = 1;
    u32 devicePropertyFlag = 0;

    template <class List> void external(List& list) {
        list(writtenSigned(wfnscOption), writtenSigned(wfnscWaitMode), wfnscCount, fixed5, devicePropertyFlag,
             identifier);
    }
};

}

/*
 * Describes the FIFO of clocked digital lines and three ways to move samples through it:
 * immediate, by interrupt and by DMA. Input and output have separate structs because they differ
 * in detail: immediate input carries a sample interval, while buffered output carries the number
 * of samples put in before the start. Immediate and interrupt transfers name the FIFO by its
 * primitive's number; the DMA transfers hold two values from the DMA expert and the identifier of
 * an endpoint instead.
 */
#pragma once
// Clocked digital input and output ("CDI" and "CDO"): how their samples travel.

#include "framework/platform/fixed_time.h"
#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"

namespace nZVQLR100 {

struct tCDIOTransferMode {
    static constexpr i32 kContinuous = 0, kFinite = 1;
    static constexpr i32 kOnboardRegeneration = 2; // of output: again and again from the board's memory
};

struct tCDIO_FIFOFields {
    // Signed because of the -1.
    i32 requestCondition = 0; // -1 is none that the FIFO knows
    u32 fifoOption = 1;       // 0 for immediate output
    tGeneralIdentifier identifier;

    template <class List> void external(List& list) { list(requestCondition, fifoOption, identifier); }
};

struct tCDIImmediateTransferFields {
    tGeneralIdentifier identifier;
    u32 fifoPrimitiveID = kNoPrimitive;
    u32 fifoSize = 0;
    // The 3 marks a value that is not set yet. It counts as true in a plain test, so compare with
    // 0 or 1 instead.
    i32 finiteAcquisition = 3; // 0 or 1 once it is set
    // Multiply by the number of channels for the total: 1000 on 4 channels makes 4000 samples.
    u32 sampleCount = 0;       // for each channel
    u32 singlePoint = 0, singlePointCopy = 0;
    tFixedTime sampleInterval;

    template <class List> void external(List& list) {
        list(fifoPrimitiveID, fifoSize, finiteAcquisition, sampleCount, singlePoint, singlePointCopy, sampleInterval,
             identifier);
    }
};

struct tCDOImmediateTransferFields {
    tGeneralIdentifier identifier;
    u32 fifoPrimitiveID = kNoPrimitive;
    u32 fifoSize = 0;
    i32 finiteAcquisition = 3;
    u32 sampleCount = 0;
    u32 singlePoint = 0, singlePointCopy = 0;

    template <class List> void external(List& list) {
        list(fifoPrimitiveID, fifoSize, finiteAcquisition, sampleCount, singlePoint, singlePointCopy, identifier);
    }
};

struct tCDIInterruptTransferFields {
    tGeneralIdentifier identifier;
    u32 bufferPrimitiveID = kNoPrimitive; // the kernel-mode stream
    u32 fifoPrimitiveID = kNoPrimitive;
    u32 bufferSize = 0;
    // 3 lies just past the last code, 2, so a mode that was never set can be told from a real one.
    i32 transferMode = 3; // a tCDIOTransferMode once it is set
    u32 transferSize = 0;
    u32 sampleCount = 0;

    template <class List> void external(List& list) {
        list(bufferPrimitiveID, fifoPrimitiveID, bufferSize, transferMode, transferSize, sampleCount, identifier);
    }
};

struct tCDOInterruptTransferFields {
    tGeneralIdentifier identifier;
    u32 bufferPrimitiveID = kNoPrimitive;
    u32 fifoPrimitiveID = kNoPrimitive;
    u32 bufferSize = 0;
    i32 transferMode = 3;
    u32 transferSize = 0;
    u32 sampleCount = 0;
    u32 fifoFill = 0; // samples put in before the start

    template <class List> void external(List& list) {
        list(bufferPrimitiveID, fifoPrimitiveID, bufferSize, transferMode, transferSize, sampleCount, fifoFill,
             identifier);
    }
};

struct tCDI_DMATransferFields {
    tGeneralIdentifier identifier, endpointIdentifier;
    u32 dmaValue1 = 0xFFFFFFFF, dmaValue2 = 0xFFFFFFFF; // as the DMA expert answers them
    // Starts at 0, not at 3 as in the interrupt settings, so the value alone does not show whether
    // it was set.
    i32 transferMode = 0;

    template <class List> void external(List& list) {
        list(identifier, dmaValue1, dmaValue2, transferMode, endpointIdentifier);
    }
};

struct tCDO_DMATransferFields {
    tGeneralIdentifier identifier, endpointIdentifier;
    u32 dmaValue1 = 0xFFFFFFFF, dmaValue2 = 0xFFFFFFFF;
    i32 transferMode = 0;
    u32 sampleCount = 0, fifoFill = 0;

    template <class List> void external(List& list) {
        // The two counts are stored unsigned but go through `writtenSigned`, unlike the same
        // members of `tCDOInterruptTransferFields`. The endpoint's identifier goes last, although
        // it is declared beside the first one.
        list(identifier, dmaValue1, dmaValue2, transferMode, writtenSigned(sampleCount), writtenSigned(fifoFill),
             endpointIdentifier);
    }
};

}

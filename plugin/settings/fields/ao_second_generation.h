/*
 * Holds the settings of output primitives: the setup of all DACs of a task, three ways to move
 * samples (immediate, by interrupt, by DMA), the wait for the next sample clock, and the timing.
 * Each struct hands its members to a list in `external`, and the order there, which can differ
 * from the order of declaration, is the one the list sees. The transfers and the wait refer to the
 * timing by a primitive's number, not by a pointer.
 */
#pragma once
// Analog output on boards that take all channels of a task at once, and the output settings that others share.

#include "plugin/settings/fields/ao_first_generation.h"

namespace nZVQLR100 {

struct tAORefactorDACEntry : tDACSetup {
    tGeneralIdentifier identifier;

    template <class List> void external(List& list) {
        // The qualifier is needed: this `external` hides the one of the base, so a plain call
        // would call itself without end.
        tDACSetup::external(list);
        list(identifier);
    }
};

struct tAORefactorDACFields {
    // The index is the place in the task, not the number of the DAC, which is in the entry's
    // `channel`. A task with channels 2 and 0 has `channels[0].channel` 2 and
    // `channels[1].channel` 0.
    std::vector<tAORefactorDACEntry> channels; // in the order of the task
    u32 reserved1 = 0xFFFFFFFF, reserved2 = 0xFFFFFFFF, reserved3 = 0xFFFFFFFF;

    template <class List> void external(List& list) {
        list(channels);
        list(reserved1, reserved2, reserved3);
    }
};

struct tAOImmedTransferFields {
    u32 mode = 0;
    u32 isSimultaneous = 0; // all channels change together, at the end of a write
    u32 reserved = 0;
    // One number is enough here, where `tAO_DACTransferFields` needs a vector, because a single
    // DAC primitive holds all channels.
    u32 dacPrimitive = kNoPrimitive, timingPrimitive = kNoPrimitive;
    std::string factoryClassName;
    u32 isWithoutHardware = 0;

    template <class List> void external(List& list) {
        list(mode, isSimultaneous, reserved);
        list(dacPrimitive, timingPrimitive, factoryClassName, isWithoutHardware);
    }
};

struct tAOInterruptTransferFields {
    // Bytes outgrow 32 bits sooner than samples do: 3,000,000,000 samples of 2 bytes are
    // 6,000,000,000 bytes, above the 4,294,967,295 that a u32 can hold.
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

// The first three members repeat the wait settings of `tAOTimingControllerFields` with the same
// defaults, but `waitMode` is signed here.
struct tAOWaitForNextSampleClockFields {
    u32 waitCount = 100, lateIsWarning = 0;
    i32 waitMode = 1;
    u32 timingPrimitive = kNoPrimitive;
    u32 isWithoutHardware = 0;

    template <class List> void external(List& list) {
        list(waitCount, lateIsWarning, waitMode);
        list(timingPrimitive, isWithoutHardware);
    }
};

struct tOutputDMATransferFields {
    i32 continuous = 0;
    u32 onboardOnly = 0;
    i32 reserved3 = 1;
    u32 reserved4 = 0;
    u32 sourcePrimitive = 0xFFFFFFFF, streamPrimitive = 0xFFFFFFFF; // both sides of the buffered stream
    u32 timingPrimitive = kNoPrimitive;
    tGeneralIdentifier identifier;
    // Starts with all bits set, not at 0, so a size calculated from it before it is set is wrong.
    u32 bytesPerSample = 0xFFFFFFFF;

    template <class List> void external(List& list) {
        list(continuous, onboardOnly, reserved3, reserved4);
        list(sourcePrimitive, streamPrimitive, timingPrimitive, identifier, bytesPerSample);
    }
};

struct tOutputTimingRecord {
    u32 divisor = 0; // of the timebase; 0 with an external clock
    u32 updatesInLastBlock = 0, updatesPerBlock = 0, blocks = 0;
    i32 isContinuous = 0;
    i32 reserved6 = 1, reserved7 = 1, reserved8 = 0, reserved9 = 1, reserved10 = 0;
    u32 startDelay = 2; // in ticks of the timebase
    i32 reserved12 = 0, reserved13 = 0;
    i32 hasBuffer = 0;
    // The opposite sense of `bypassesFIFO` in `tAOTimingControllerFields`: 1 here means what 0
    // means there.
    u32 usesFIFO = 1;
    i32 requestCondition = 0;
    u32 onboardMemoryOnly = 0;
    std::vector<u32> channels; // the channels that the FIFO feeds, in the order of the task
    u32 reserved19 = 1, reserved20 = 0, reserved21 = 0, reserved22 = 0;
    u64 reserved23 = 0;
    u32 reserved24 = 0;
    i32 reserved25 = 0;
    u32 reserved26 = 0, reserved27 = 0;

    // The numbers in the reserved names are places in this list, counted from 1: `reserved6` is
    // the sixth argument and `reserved19` follows `channels`, the eighteenth. A member put in
    // between would shift all those behind it.
    template <class List> void external(List& list) {
        list(divisor, updatesInLastBlock, updatesPerBlock, blocks, isContinuous, reserved6, reserved7, reserved8,
             reserved9, reserved10, startDelay, reserved12, reserved13, hasBuffer, usesFIFO, requestCondition,
             onboardMemoryOnly, channels, reserved19, reserved20, reserved21, reserved22, reserved23, reserved24,
             reserved25, reserved26, reserved27);
    }
};

struct tOutputTimingControllerFields {
    tOutputTimingRecord record;
    tGeneralIdentifier identifier;
    u32 reservedA = 0xFFFFFFFF, reservedB = 0, isWithoutHardware = 0, isClockedWithoutBuffer = 0;

    template <class List> void external(List& list) {
        list(record);
        list(identifier, reservedA, reservedB, isWithoutHardware, isClockedWithoutBuffer);
    }
};

}

#pragma once
// Analog output on boards whose channels are set one by one.

#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"
#include "plugin/settings/fields/ao_codes.h"

namespace nZVQLR100 {

// Updates by software, straight into the DAC's register.
struct tAOMemoryMappedFields {
    static constexpr tFormRules kFormRules{.writesOnError = true, .readsOnError = true};

    tGeneralIdentifier identifier;
    u32 channel = 0;
    u32 softwareAction = 0;    // the stream's software actions update the channel
    u32 isWithoutHardware = 0; // a device without hardware has no software actions

    template <class List> void external(List& list) { list(channel, softwareAction, isWithoutHardware, identifier); }
};

// How one DAC is set.
struct tDACSetup {
    u32 channel = 0;
    i32 updateMode = tDACUpdateMode::kAtOnce;
    i32 polarity = 1; // 0 for unipolar
    i32 reglitch = 0;
    i32 referenceCode = tDACSource::k10Volts, offsetCode = tDACSource::kGround;

    template <class List> void external(List& list) {
        list(channel, updateMode, polarity, reglitch, referenceCode, offsetCode);
    }
};

struct tAO_DACFields : tDACSetup {
    tGeneralIdentifier identifier;
    u32 isOffsetBinary = 0;

    template <class List> void external(List& list) {
        tDACSetup::external(list);
        list(isOffsetBinary, identifier);
    }
};

struct tAO_DACTransferFields {
    std::vector<u32> dacPrimitives; // in the order of the task's channels
    u32 immediateMode = 0;
    u32 isSimultaneous = 0; // all channels change together, at the end of a write
    u32 waitForSampleClock = 0;
    u32 timingPrimitive = kNoPrimitive;

    template <class List> void external(List& list) {
        list(immediateMode, isSimultaneous, waitForSampleClock, timingPrimitive, dacPrimitives);
    }
};

struct tAO_FIFOFields {
    static constexpr tFormRules kFormRules{.writesOnError = true, .readsOnError = true};

    tGeneralIdentifier identifier;
    std::vector<u32> channels; // in the order of the task
    u32 depth = 0;
    i32 requestCondition = 0;
    i32 interruptTransfer = 0;
    u32 onboardMemoryOnly = 0;
    u32 regenerationAllowed = 1;
    u32 reservedSource = 0;
    u32 sourcePrimitive = 0; // the kernel side of the buffered stream
    u32 streamPrimitive = 0; // its side in the user's process; with interrupts the kernel side again
    u32 interruptTransferSize = 1;
    u64 totalSamples = 0; // all ones when there is no end
    u32 reserved = 0;

    template <class List> void external(List& list) {
        list(depth, requestCondition, interruptTransfer, regenerationAllowed, onboardMemoryOnly, reserved,
             interruptTransferSize, totalSamples, sourcePrimitive, streamPrimitive, reservedSource, channels,
             identifier);
    }
};

struct tAOGroundRefFields {
    tGeneralIdentifier identifier;
    i32 isWithoutHardware = 0;

    template <class List> void external(List& list) { list(identifier, isWithoutHardware); }
};

struct tAOTimingControllerFields {
    static constexpr tFormRules kFormRules{.readsOnError = true};

    tGeneralIdentifier identifier;
    u32 reserved1 = 1;
    i32 reserved2 = 0, reserved3 = 0, reserved4 = 0, reserved5 = 0;
    u32 divisor = 50000; // of the timebase
    i32 hasExternalClock = 0;
    u32 updatesInLastBlock = 400, updatesPerBlock = 400, blocks = 5;
    i32 outputMode = tOutputMode::kFinite;
    i32 reserved12 = 0, reserved13 = 0, reserved14 = 1, reserved15 = 1, reserved16 = 0;
    u32 startDelay = 2; // in ticks of the timebase
    i32 reserved18 = 1, reserved19 = 0, reserved20 = 0, reserved21 = 0;
    i32 hasBuffer = 0;
    u32 bypassesFIFO = 0;
    u32 waitCount = 100, lateIsWarning = 0, waitMode = 1; // of the wait for the next sample clock
    u32 reserved27 = 0;
    u32 isWithoutHardware = 0;

    template <class List> void external(List& list) {
        list(reserved1, reserved2, reserved3, reserved4, reserved5, divisor, hasExternalClock, updatesInLastBlock,
             updatesPerBlock, blocks, outputMode, reserved12, reserved13, reserved14, reserved15, reserved16,
             startDelay, reserved18, reserved19, reserved20, reserved21, hasBuffer, bypassesFIFO, waitCount,
             lateIsWarning, waitMode, reserved27, isWithoutHardware, identifier);
    }
};

}

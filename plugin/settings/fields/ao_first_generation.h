#pragma once
// Analog output on boards whose channels are set one by one.

#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"

namespace nZVQLR100 {

// Updates by software, straight into the DAC's register.
struct tAOMemoryMappedFields {
    static constexpr tFormRules kFormRules{.writesOnError = true, .readsOnError = true};

    tGeneralIdentifier identifier;
    u32 channel = 0;
    u32 softwareAction = 0; // the stream's software actions update the channel
    u32 writerMode = 0;     // anything but 0 rules them out

    template <class List> void external(List& list) { list(channel, softwareAction, writerMode, identifier); }
};

// How one DAC is set.
struct tDACSetup {
    u32 channel = 0;
    i32 callerValue = 0;
    i32 polarity = 1;
    i32 reglitch = 0;
    i32 referenceCode = 0, offsetCode = 7;

    template <class List> void external(List& list) {
        list(channel, callerValue, polarity, reglitch, referenceCode, offsetCode);
    }
};

struct tAO_DACFields : tDACSetup {
    tGeneralIdentifier identifier;
    u32 dacKind = 0;

    template <class List> void external(List& list) {
        tDACSetup::external(list);
        list(dacKind, identifier);
    }
};

struct tAO_DACTransferFields {
    std::vector<u32> dacPrimitives; // in the order of the task's channels
    u32 immediateMode = 0;
    u32 value8608 = 0; // of that attribute
    u32 waitForSampleClock = 0;
    u32 timingPrimitive = kNoPrimitive;

    template <class List> void external(List& list) {
        list(immediateMode, value8608, waitForSampleClock, timingPrimitive, dacPrimitives);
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
    u32 thirdSourceWord = 0, sourcePrimitive = 0, secondSourceWord = 0;
    u32 interruptTransferSize = 1;
    u64 totalSamples = 0; // all ones when there is no end
    u32 v11 = 0;

    template <class List> void external(List& list) {
        list(depth, requestCondition, interruptTransfer, regenerationAllowed, onboardMemoryOnly, v11,
             interruptTransferSize, totalSamples, sourcePrimitive, secondSourceWord, thirdSourceWord, channels,
             identifier);
    }
};

struct tAOGroundRefFields {
    tGeneralIdentifier identifier;
    i32 mode = 0;

    template <class List> void external(List& list) { list(identifier, mode); }
};

struct tAOTimingControllerFields {
    static constexpr tFormRules kFormRules{.readsOnError = true};

    tGeneralIdentifier identifier;
    u32 t1 = 1;
    i32 t2 = 0, t3 = 0, t4 = 0, t5 = 0;
    u32 t6 = 50000;
    i32 t7 = 0;
    u32 t8 = 400, t9 = 400, t10 = 5;
    i32 t11 = 0, t12 = 0, t13 = 0, t14 = 1, t15 = 1, t16 = 0;
    u32 t17 = 2;
    i32 t18 = 1, t19 = 0, t20 = 0, t21 = 0, t22 = 0;
    u32 t23 = 0, t24 = 100, t25 = 0, t26 = 1, t27 = 0, t28 = 0;

    template <class List> void external(List& list) {
        list(t1, t2, t3, t4, t5, t6, t7, t8, t9, t10, t11, t12, t13, t14, t15, t16, t17, t18, t19, t20, t21, t22, t23,
             t24, t25, t26, t27, t28, identifier);
    }
};

}

#pragma once
// The settings of the timing controller of analog input: clocks, counts and triggers of an acquisition.

#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"

namespace nZVQLR100 {

// How a conversion starts.
struct tAITimingMode {
    static constexpr i32 kNotSet = 0;
    static constexpr i32 kByCommand = 1; // through the command register; no expert chooses it
    static constexpr i32 kBySoftware = 2, kBySampleClock = 3;
};

// Whether an acquisition ends by itself. The number of its samples has fields of its own.
struct tAIAcquisitionSize {
    static constexpr i32 kContinuous = 1, kFinite = 2;
};

struct tAITimingConfiguration {
    u64 processID = 0; // of the configuring process, when the controller runs in it
    i32 timingMode = tAITimingMode::kNotSet;
    u32 softwareTimed = 0;
    u32 field3 = 0; // reading stops at the limit only when it is 0
    i32 field4 = 0;
    i32 pulseCode = 0;
    u32 convertDelay = 0, convertDivisor = 0, pulseWidth = 0; // in ticks
    u32 field9 = 1;
    u32 startDelay = 0; // from the start trigger to the start, in ticks
    u32 sampleDivisor = 0;
    u32 field12 = 0;
    i32 isGrouped = 0;
    u32 groupingPeriod = 1; // channels that share one entry of the scan list
    u32 field15 = 0;
    u32 encodedTime = 0; // milliseconds, with the highest bit set
    i32 acquisitionSize = tAIAcquisitionSize::kContinuous;
    u32 pretriggerSamples = 0, posttriggerSamples = 0;
    u32 field20 = 0, field21 = 0, field22 = 0;
    u16 field23 = 0;

    template <class List> void external(List& list) {
        list(processID, timingMode, softwareTimed, field3, field4, pulseCode, convertDelay, convertDivisor, pulseWidth,
             field9, startDelay, sampleDivisor, field12, isGrouped, groupingPeriod, field15, encodedTime,
             acquisitionSize, pretriggerSamples, posttriggerSamples, field20, field21, field22, field23);
    }
};

struct tAITimingWordBlock {
    static constexpr u32 kNone = 0xFFFFFFFF;

    // clang-format off
    std::array<u32, 24> words{
        0,     kNone, 0,     0,     kNone, kNone, kNone, 0,
        kNone, kNone, kNone, 0,     kNone, 0,     kNone, 1,
        0,     kNone, kNone, kNone, 0,     kNone, kNone, kNone};
    // clang-format on

    template <class List> void external(List& list) { list(asSigned(words)); }
};

// The timing configuration together with the controller's own state.
struct tAITimingAggregate {
    tAITimingConfiguration configuration;
    u32 wordBlockFlag = 0; // the board takes the word block
    tAITimingWordBlock wordBlock;

    template <class List> void external(List& list) {
        list(configuration, wordBlockFlag);
        list(wordBlock);
    }
};

struct tAITimingControllerFields : tAITimingAggregate {
    tGeneralIdentifier identifier;
    u32 pulseSelector = 0xFFFFFFFF;
    std::array<u32, 4> blockWords{0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 1};

    template <class List> void external(List& list) {
        tAITimingAggregate::external(list);
        list(identifier, pulseSelector, blockWords);
    }
};

}

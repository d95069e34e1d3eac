#pragma once
// The comparator behind analog triggers, and the pulse generator that calibrates a board.

#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"

namespace nZVQLR100 {

// What the comparator watches.
struct tComparatorSource {
    static constexpr i32 kNone = 0;
    static constexpr i32 kChannel = 1; // of the analog-input task
    static constexpr i32 kFirstTriggerInput = 2, kSecondTriggerInput = 3;
};

// Where the signal has to be for the comparator to fire. The first level is the upper one, the second the lower one.
struct tComparatorMode {
    static constexpr i32 kNone = -1;
    static constexpr i32 kBelow = 0, kAbove = 1, kInsideWindow = 2;
    static constexpr i32 kAboveWithHysteresis = 3, kBelowWithHysteresis = 4;
};

struct tAnalogTriggerFields {
    i32 sourceSelector = tComparatorSource::kNone;
    i32 comparatorMode = tComparatorMode::kBelow;
    u32 firstLevel = 0, secondLevel = 0; // as codes of the comparator
    u32 channelIndex = 0;
    i32 acCoupling = 0;
    tGeneralIdentifier identifier;
    u32 b1 = 0xFFFFFFFF, b2 = 0xFFFFFFFF, b3 = 0xFFFFFFFF;

    template <class List> void external(List& list) {
        list(sourceSelector, comparatorMode, firstLevel, secondLevel, acCoupling, channelIndex, b1, b2, b3, identifier);
    }
};

// The generator itself is driven by requests.
struct tCalPWMFields {
    static constexpr tFormRules kFormRules{.writesOnError = true, .readsOnError = true};
    static constexpr u32 kWriteControl = 256; // {u16 on-ticks, u16 off-ticks}

    tGeneralIdentifier identifier;

    template <class List> void external(List& list) { list(identifier); }
};

}

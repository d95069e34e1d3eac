#pragma once
// The comparator behind analog triggers, and the pulse generator that calibrates a board.

#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"

namespace nZVQLR100 {

struct tAnalogTriggerFields {
    i32 sourceSelector = 0;
    i32 comparatorMode = 0;              // 0 and 4 below, 1 and 3 above a level, 2 a window, -1 none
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

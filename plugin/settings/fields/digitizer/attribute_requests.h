#pragma once
// The requests by which attributes reach a running digitizer, with what they send and what comes back.

#include "framework/types.h"

struct tAttributeRequest {
    static constexpr u32 kSetTriggerDac = 270;        // u32 1 for the low threshold or 0 for the high one, u32 code
    static constexpr u32 kSetTriggerToJClkTime = 272; // u32, u64, u64
    static constexpr u32 kGetTriggerToJClkTime = 273; // u32; back: u32, u64, u64
    static constexpr u32 kGetPhaseDac = 279;          // back: u32 code
    static constexpr u32 kSetNcoPhase = 282;          // u32 channel, u32 1 for I or 0 for Q, i32 word
    static constexpr u32 kSetNcoFrequency = 283;      // u32 channel, u32 high word, u32 low word
    static constexpr u32 kSetChannelGain = 284;       // u32 channel, i32 word
};

#pragma once
// The reference trigger of a digitizer.

#include "framework/types.h"

#include <cstddef>

namespace nZVHSDR4QLR100 {

namespace nTriggerType {
constexpr u32 kDigital = 1, kAnalog = 2, kSoftware = 4, kImmediate = 5, kAlternate = 8;
}

// In all modes but the two of a window, the slope setting gives the direction.
namespace nAnalogTriggerMode {
constexpr u32 kSetHysteresis = 1, kDefaultHysteresis = 2; // with and without a width from the user
constexpr u32 kEnteringWindow = 3, kLeavingWindow = 4, kLowThreshold = 5, kHighThreshold = 6;
}

namespace nTriggerSlope {
constexpr u32 kFalling = 0, kRising = 1;
}

struct tGroupedTriggerRecord {
    u32 lowThresholdDacCode = 2048, highThresholdDacCode = 2048;
    u32 analogTriggerModeCode = nAnalogTriggerMode::kDefaultHysteresis, triggerSlopeSetting = nTriggerSlope::kRising;
    u32 triggerTypeCode = nTriggerType::kAnalog, triggerSourceCode = 0;
    u32 word24 = 1;
    u32 externalTriggerInUse = 1, triggerCouplingCode = 1;
    u32 word36 = 0, word40 = 4, word44 = 1;
    u32 miscInternalFeatures = 1;
    u32 word52 = 0;
    u16 word56 = 0, reserved58 = 0;
    u32 word60 = 8, word64 = 32;
    u32 externalTriggerImpedanceCode = 0;

    void clearReserved() { reserved58 = 0; }
};
static_assert(sizeof(tGroupedTriggerRecord) == 72);
static_assert(offsetof(tGroupedTriggerRecord, lowThresholdDacCode) == 0);
static_assert(offsetof(tGroupedTriggerRecord, highThresholdDacCode) == 4);
static_assert(offsetof(tGroupedTriggerRecord, analogTriggerModeCode) == 8);
static_assert(offsetof(tGroupedTriggerRecord, triggerSlopeSetting) == 12);
static_assert(offsetof(tGroupedTriggerRecord, triggerTypeCode) == 16);
static_assert(offsetof(tGroupedTriggerRecord, triggerSourceCode) == 20);
static_assert(offsetof(tGroupedTriggerRecord, externalTriggerInUse) == 28);
static_assert(offsetof(tGroupedTriggerRecord, triggerCouplingCode) == 32);
static_assert(offsetof(tGroupedTriggerRecord, miscInternalFeatures) == 48);
static_assert(offsetof(tGroupedTriggerRecord, externalTriggerImpedanceCode) == 68);

}

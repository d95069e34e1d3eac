#pragma once
// The reference trigger of a digitizer.

#include "framework/types.h"

#include <cstddef>

namespace nZVHSDR4QLR100 {

struct tGroupedTriggerRecord {
    u32 lowThresholdDacCode = 2048, highThresholdDacCode = 2048;
    u32 analogTriggerModeCode = 2, triggerSlopeSetting = 1, triggerTypeCode = 2, triggerSourceCode = 0;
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

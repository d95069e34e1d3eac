#pragma once
// The groups of attributes that a digitizer supports, or does not support, as a whole.

#include "framework/types.h"

#include <cstddef>

namespace nZVHSDE4QLR100 {

enum class tSupportGroup : u8 {
    // These have an entry in the capability `groupSupported`.
    records,
    multipleRecords,
    tdc,
    referenceTrigger,
    videoTrigger,
    armTrigger,
    startTrigger,
    advanceTrigger,
    sampleClock,
    referenceClock,
    synchronization,
    calibration,
    group14,
    group15,
    channelOptions,
    // Always supported.
    general,
    none,
    // Unknown to the framework until onboard processing registers them.
    processing,
};

constexpr std::size_t kOptionalGroupCount = static_cast<std::size_t>(tSupportGroup::general);

}

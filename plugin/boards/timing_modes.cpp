/*
 * Picks the fastest of a list of modes and maps between users' mode values and indexes from 1,
 * doing nothing once the status is fatal.
 */
#include "plugin/boards/timing_modes.h"

#include <algorithm>

namespace nBoards {
namespace {

// The order is the mapping: position plus one is the index, so 14712 becomes 3 and index 4 gives
// 10195.
constexpr u32 kValues[]{14713, 14714, 14712, 10195};

}

const tTimingMode* findSmallestEntry(std::span<const tTimingMode> modes, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    if (!modes.empty()) return &*std::ranges::min_element(modes, {}, &tTimingMode::shortestTicks);
    raise(status, kNoSuchEntry);
    return nullptr;
}

u32 attributeValueToIndex(u32 value, tStatus2& status) {
    if (status.isFatal()) return 0;
    const auto found = std::ranges::find(kValues, value);
    if (found != std::end(kValues)) return static_cast<u32>(found - kValues) + 1;
    raise(status, kUnknownValue);
    return 0;
}

u32 indexToAttributeValue(u32 index, tStatus2& status) {
    if (status.isFatal()) return 0;
    if (index >= 1 && index <= std::size(kValues)) return kValues[index - 1];
    raise(status, kUnknownValue);
    return 0;
}

}

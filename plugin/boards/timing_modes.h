#pragma once
// Ways in which some converters trade speed for quality. So far no board has a choice of them.

#include "framework/status/status.h"

#include <span>

namespace nBoards {

struct tTimingMode {
    u32 index;         // 1 to 4
    u32 shortestTicks; // between two conversions
};

// Finds the mode that converts fastest, and the first of equal ones. Raises kNoSuchEntry and returns null when there is
// none.
const tTimingMode* findSmallestEntry(std::span<const tTimingMode> modes, tStatus2& status);

// These convert between an index and the value by which users know the mode. Any other input raises kUnknownValue and
// returns 0.
u32 attributeValueToIndex(u32 value, tStatus2& status);
u32 indexToAttributeValue(u32 index, tStatus2& status);

}

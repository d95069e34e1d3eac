#pragma once
// Which range of the converter suits a signal, and what a channel makes of it.

#include "framework/values/si_range.h"
#include "plugin/boards/range_constraints.h"

#include <algorithm>

namespace nZVQLX100 {

struct tInterval {
    double low = 0.0, high = 0.0;

    constexpr double getSpan() const { return high - low; }
    // A negative factor swaps the ends.
    constexpr tInterval scaledBy(double factor) const { return between(low * factor, high * factor); }
    constexpr tInterval clippedTo(const tInterval& other) const {
        return {std::max(low, other.low), std::min(high, other.high)};
    }

    static constexpr tInterval between(double first, double second) {
        return {std::min(first, second), std::max(first, second)};
    }
    static tInterval of(const tSIRange& range) {
        return {siValueToDouble(range.minimum), siValueToDouble(range.maximum)};
    }

    friend constexpr bool operator==(const tInterval&, const tInterval&) = default;
};

// Chooses the range of which the signal fills the largest part, and the first of equal ones. Returns null when the
// signal fits in none. Ranges of another unit are ignored.
const tSIRange* chooseRange(std::span<const tSIRange> ranges, const nBoards::tRangeSet& candidates,
                            const tInterval& signal, i32 unit);

}

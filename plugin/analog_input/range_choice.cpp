#include "plugin/analog_input/range_choice.h"

#include <limits>

namespace nZVQLX100 {

const tSIRange* chooseRange(std::span<const tSIRange> ranges, const nBoards::tRangeSet& candidates,
                            const tInterval& signal, i32 unit) {
    const tSIRange* best = nullptr;
    double largestPart = std::numeric_limits<double>::epsilon();
    for (std::size_t i = 0; i < ranges.size(); ++i) {
        if (!candidates[i]) continue;
        tStatus2 notThisOne;
        const double part = rangeUsageRatio(signal.low, signal.high, unit, ranges[i], notThisOne);
        if (part <= largestPart) continue;
        best = &ranges[i];
        largestPart = part;
    }
    return best;
}

}

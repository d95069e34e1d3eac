/*
 * Finds which of a board's analog input ranges fit a channel or a measurement by running the front
 * end's interval constraints on an input's terminals. Both public functions rely on findRanges,
 * whose result marks ranges by their index in the board's list. One returns a single input's
 * ranges unchanged, the other unites the marks of all inputs and then converts, sorts and cuts the
 * ranges. The board must have an analog input, since both dereference it at once.
 */
#include "plugin/module/reflector/input_ranges.h"

#include "plugin/boards/input_ranges.h"
#include "plugin/support/limits.h"

#include <algorithm>

namespace nZVQLR100 {

using namespace nBoards;

namespace {

tRangeSet findRanges(const tAnalogInput& input, const tInputChannel& channel, u32 measurement) {
    const tAIFrontEndIntervalConstraintAlgorithm configuration{.firstTerminal = channel.getFirstTerminal(),
                                                               .secondTerminal = channel.secondTerminal,
                                                               .measurement = measurement};
    return configuration.compute(input.ranges.size(), input.constraints);
}

tLimits getLimits(const tAnalogInput& input, u16 unit) {
    // Current is bounded by the shunt on both sides; any other unit takes the board's own limits.
    return unit == kAmperes ? tLimits{-kLargestShuntCurrent, kLargestShuntCurrent}
                            : tLimits{input.lowest, input.highest};
}

// The range in amperes that a range in volts becomes over a resistor; null when it is none of those that boards have.
const tSIRange* _matchCurrentRange(const tSIRange& volts, double ohms) {
    // Quotients are compared exactly, without a tolerance. For example, -5 V to 5 V over 250 ohms
    // gives -0.02 to 0.02, which matches only an entry whose two ends convert to just those
    // doubles.
    for (const tSIRange& range : kCurrentRanges)
        if (siValueToDouble(volts.minimum) / ohms == siValueToDouble(range.minimum) &&
            siValueToDouble(volts.maximum) / ohms == siValueToDouble(range.maximum))
            return &range;
    return nullptr;
}

}

std::vector<tSIRange> getChannelRanges(const tDeviceDescriptor& board, const tInputChannel& channel) {
    const tAnalogInput& input = *board.analogInput;
    // No measurement is given here, so the default of the constraint structure stands in.
    const tRangeSet found = findRanges(input, channel, tAIFrontEndIntervalConstraintAlgorithm().measurement);
    std::vector<tSIRange> ranges;
    for (std::size_t i = 0; i < input.ranges.size(); ++i)
        if (found[i]) ranges.push_back(input.ranges[i]);
    return ranges;
}

std::vector<double> listInputRanges(const tDeviceDescriptor& board, u16 unit, u32 measurement) {
    const tAnalogInput& input = *board.analogInput;
    tRangeSet found;
    for (const tInputChannel& channel : board.channels.inputs) found |= findRanges(input, channel, measurement);

    std::vector<tSIRange> ranges;
    for (std::size_t i = 0; i < input.ranges.size(); ++i) {
        if (!found[i]) continue;
        const tSIRange& range = input.ranges[i];
        if (range.maximum.unit == unit)
            ranges.push_back(range);
        else if (unit == kAmperes && input.shunt != 0.0)
            if (const tSIRange* current = _matchCurrentRange(range, input.shunt)) ranges.push_back(*current);
    }
    const tRangeUsage usage{.low = 0.0, .high = 1e-15, .unit = unit};
    // The arguments are swapped, so the list runs opposite to rangeSortOrder; ranges that tie keep
    // the board's order.
    std::ranges::stable_sort(ranges, [&](const tSIRange& a, const tSIRange& b) { return usage.rangeSortOrder(b, a); });

    const tLimits limits = getLimits(input, unit);
    std::vector<double> ends;
    for (const tSIRange& range : ranges) {
        // Each range adds two values, low then high. With limits of -7 and 7, a range from -10 to
        // 10 becomes -7, 7, while -5 to 5 stays as it is.
        ends.push_back(std::max(siValueToDouble(range.minimum), limits.low));
        ends.push_back(std::min(siValueToDouble(range.maximum), limits.high));
    }
    return ends;
}

}

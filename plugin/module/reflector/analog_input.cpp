// What users ask about analog inputs.

#include "plugin/module/reflector/answer.h"
#include "plugin/module/reflector/input_ranges.h"

namespace nZVQLR100 {
namespace {

using namespace nBoards;
using tNumbers = std::vector<double>;

tAnswer listRanges(const tDeviceDescriptor& board, u16 unit, u32 measurement) {
    if (!anySupports(board.channels.inputs, measurement)) return {};
    return listInputRanges(board, unit, measurement);
}

const tInputChannel* findInput(const tDeviceDescriptor& board, std::u16string_view name, tStatus2& status) {
    const tInputChannel* found = findNamedEntry(board.channels, name);
    if (!found) raise(status, kNotAnswered);
    return found;
}

tAnswer listRangeEnds(const tDeviceDescriptor& board, std::u16string_view name, tSIValue tSIRange::*end,
                      tStatus2& status) {
    tNumbers ends;
    if (const tInputChannel* channel = findInput(board, name, status))
        for (const tSIRange& range : getChannelRanges(board, *channel)) ends.push_back(siValueToDouble(range.*end));
    return ends;
}

tAnswer listWirings(const tDeviceDescriptor& board, std::u16string_view name, tStatus2& status) {
    std::vector<i32> wirings;
    if (const tInputChannel* channel = findInput(board, name, status))
        for (const u32 code :
             {nWiring::groundReferenced, nWiring::senseReferenced, nWiring::differential, nWiring::pseudoDifferential})
            if (supports(channel->wirings, code)) wirings.push_back(terminalConfigurationOf(code));
    return wirings;
}

// The inputs of the lab board's instruments can leave out the constant part of a signal.
tAnswer listCouplings(const tDeviceDescriptor& board) {
    using enum nZVTLXA100::tCoupling;
    return std::ranges::any_of(board.channels.inputs, &tInputChannel::isInstrument) ? listOf(ac, dc) : listOf(dc);
}

tAnswer listTransfers(const tDeviceDescriptor& board) {
    using enum nZVTLXA100::tDataTransferActiveTransferMode;
    return board.isPlugIn() ? listOf(dma, interrupts, immediate) : listOf(usb, immediate);
}

}

tAnswer answerAnalogInput(const tDeviceDescriptor& board, u32 attributeID, std::u16string_view channel,
                          tStatus2& status) {
    if (!board.analogInput) return {};
    const tAnalogInput& input = *board.analogInput;
    const double timebase = board.timebase->frequency;
    switch (attributeID) {
    // clang-format off
    case 9017:  return static_cast<double>(input.fifoBytes);
    case 9018:  return u32{1};
    case 9019:  return tTexts();
    case 9021:
    case 10636: return timebase / input.sameChannelTicks;  // fastest conversions, of one channel
    case 10637: return timebase / input.nextChannelTicks;  // and of several
    case 10638: return timebase / kLargestInputDivisor;    // slowest samples
    case 9022:  return listRangeEnds(board, channel, &tSIRange::maximum, status);
    case 9023:  return listRangeEnds(board, channel, &tSIRange::minimum, status);
    case 9025:  return static_cast<i32>(input.bits);
    case 9026:  return listWirings(board, channel, status);
    case 9043:  return listTransfers(board);
    case 9047:  return kScanListCapacity;
    case 10630: return std::vector{12489, 12490, 12491};   // what triggers are good for
    case 10639: return u32{0};                             // whether all channels are sampled at once
    case 10640: return listRanges(board, kVolts, nMeasurement::voltage);
    case 10641: return listRanges(board, kAmperes, nMeasurement::current);
    case 10774: return listRanges(board, kVoltsPerVolt, nMeasurement::voltageWithExcitation);
    case 10644: return listCouplings(board);
    case 10645: return input.filterCutoffs.empty() ? tAnswer() : tNumbers(input.filterCutoffs.begin(), input.filterCutoffs.end());
    case 12252: return getAcquisitionTypes(board);
    // clang-format on
    default: return {};
    }
}

}

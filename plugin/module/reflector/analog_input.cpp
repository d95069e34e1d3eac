// What users ask about analog inputs.

#include "framework/attributes/catalogue/device.h"
#include "plugin/module/reflector/answer.h"
#include "plugin/module/reflector/input_ranges.h"

namespace nZVQLR100 {
namespace {

using namespace nBoards;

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
             {nWiring::groundReferenced, nWiring::senseReferenced, nWiring::differential, nWiring::otherDifferential})
            if (supports(channel->wirings, code)) wirings.push_back(terminalConfigurationOf(code));
    return wirings;
}

// The inputs of the lab board's instruments can leave out the constant part of a signal.
tAnswer listCouplings(const tDeviceDescriptor& board) {
    using enum tCoupling;
    return std::ranges::any_of(board.channels.inputs, &tInputChannel::isInstrument) ? listOf(ac, dc) : listOf(dc);
}

tAnswer listTransfers(const tDeviceDescriptor& board) {
    using enum tDataTransferActiveTransferMode;
    return board.isPlugIn() ? listOf(dma, interrupts, immediate) : listOf(usb, immediate);
}

}

tAnswer answerAnalogInput(const tDeviceDescriptor& board, u32 attributeID, std::u16string_view channel,
                          tStatus2& status) {
    if (!board.analogInput) return {};
    const tAnalogInput& input = *board.analogInput;
    const double timebase = board.timebase->frequency;
    switch (attributeID) {
    case kAIFifoBytes: return static_cast<double>(input.fifoBytes);
    case kOption9018: return u32{1};
    case kOption9019: return tTexts();
    case kAIMaximumRate:
    case kAIMaximumSingleChannelRate: return timebase / input.sameChannelTicks;
    case kAIMaximumMultiChannelRate: return timebase / input.nextChannelTicks;
    case kAIMinimumRate: return timebase / kLargestInputDivisor;
    case kAIRangeMaximums: return listRangeEnds(board, channel, &tSIRange::maximum, status);
    case kAIRangeMinimums: return listRangeEnds(board, channel, &tSIRange::minimum, status);
    case kAIResolutionBits: return static_cast<i32>(input.bits);
    case kAITerminalConfigurations: return listWirings(board, channel, status);
    case kAITransferMechanisms: return listTransfers(board);
    case kAIScanListCapacity: return kScanListCapacity;
    case kOption10630: return std::vector{12489, 12490, 12491};
    case kOption10639: return u32{0};
    case kAIVoltageRanges: return listRanges(board, kVolts, nMeasurement::voltage);
    case kAICurrentRanges: return listRanges(board, kAmperes, nMeasurement::current);
    case kAIBridgeRanges: return listRanges(board, kVoltsPerVolt, nMeasurement::bridge10323);
    case kAICouplings: return listCouplings(board);
    case kAIFilterCutoffs:
        return input.filterCutoffs.empty() ? tAnswer()
                                           : tNumbers(input.filterCutoffs.begin(), input.filterCutoffs.end());
    case kAIAcquisitionTypes: return getAcquisitionTypes(board);
    default: return {};
    }
}

}

// What users ask about analog outputs.

#include "framework/attributes/catalogue/device.h"
#include "plugin/module/reflector/answer.h"

namespace nZVQLR100 {
namespace {

using namespace nBoards;

tAnswer listTransfers(const tDeviceDescriptor& board) {
    using enum tDataTransferActiveTransferMode;
    if (!board.analogOutput->hasClock()) return listOf(immediate);
    return listOf(immediate, interrupts, board.isPlugIn() ? dma : usb);
}

tAnswer listVoltageRanges(const tDeviceDescriptor& board) {
    if (!anySupports(board.channels.outputs, nMeasurement::outputVoltage)) return {};
    tNumbers ends;
    for (const double reference : board.analogOutput->references) ends.insert(ends.end(), {-reference, reference});
    return ends;
}

tAnswer listWirings(const tDeviceDescriptor& board, std::u16string_view channel, tStatus2& status) {
    if (findNamedEntryInList(board.channels.outputs, channel)) return listOf(tTerminalConfiguration::groundReferenced);
    raise(status, kNotAnswered);
    return std::vector<i32>();
}

}

tAnswer answerAnalogOutput(const tDeviceDescriptor& board, u32 attributeID, std::u16string_view channel,
                           tStatus2& status) {
    using enum tSampleTimingType;
    if (!board.analogOutput) return {};
    const tAnalogOutput& output = *board.analogOutput;
    const double timebase = board.timebase->frequency;
    const bool hasClock = output.hasClock();
    switch (attributeID) {
    case kAOFifoSamples: return static_cast<double>(output.fifoSamples);
    case kAOTimingTypes: return hasClock ? listOf(onDemand, sampleClock) : listOf(onDemand);
    case kAOMaximumClockRate: return hasClock ? timebase / output.smallestDivisor : 0.0;
    case kAOResolutionBits: return static_cast<i32>(kOutputBits);
    case kAOOffsets: return tNumbers(output.offsets.begin(), output.offsets.end());
    case kAOReferences: return tNumbers(output.references.begin(), output.references.end());
    case kAOTransferMechanisms: return listTransfers(board);
    case kAOHighestValue: return output.highest;
    case kAOLowestValue: return output.lowest;
    case kOption10631: return std::vector{12491, 12489};
    case kAOHasSampleClock: return u32{hasClock};
    case kAOMaximumRate: return hasClock ? tAnswer(timebase / output.shortestInterval) : tAnswer();
    case kAOMinimumRate: return timebase / kLargestOutputDivisor;
    case kAOVoltageRanges: return listVoltageRanges(board);
    case kAOCurrentRanges: return output.isCurrent ? tAnswer(tNumbers{output.lowest, output.highest}) : tAnswer();
    case kAOTerminalConfigurations: return listWirings(board, channel, status);
    case kAOAcquisitionTypes: return hasClock ? tAnswer(getAcquisitionTypes(board)) : tAnswer();
    default: return {};
    }
}

}

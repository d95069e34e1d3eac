// What users ask about analog outputs.

#include "plugin/module/reflector/answer.h"

namespace nZVQLR100 {
namespace {

using namespace nBoards;
using tNumbers = std::vector<double>;

tAnswer listTransfers(const tDeviceDescriptor& board) {
    using enum nZVTLXA100::tDataTransferActiveTransferMode;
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
    if (findNamedEntryInList(board.channels.outputs, channel))
        return listOf(nZVTLXA100::tTerminalConfiguration::groundReferenced);
    raise(status, kNotAnswered);
    return std::vector<i32>();
}

}

tAnswer answerAnalogOutput(const tDeviceDescriptor& board, u32 attributeID, std::u16string_view channel,
                           tStatus2& status) {
    using enum nZVTLXA100::tSampleTimingType;
    if (!board.analogOutput) return {};
    const tAnalogOutput& output = *board.analogOutput;
    const double timebase = board.timebase->frequency;
    const bool hasClock = output.hasClock();
    switch (attributeID) {
    // clang-format off
    case 9027:  return static_cast<double>(output.fifoSamples);
    case 9028:  return hasClock ? listOf(onDemand, sampleClock) : listOf(onDemand);
    case 9029:  return hasClock ? timebase / output.smallestDivisor : 0.0; // fastest clock
    case 9030:  return static_cast<i32>(kOutputBits);
    case 9031:  return tNumbers(output.offsets.begin(), output.offsets.end());
    case 9032:  return tNumbers(output.references.begin(), output.references.end());
    case 9044:  return listTransfers(board);
    case 9045:  return output.highest;
    case 9046:  return output.lowest;
    case 10631: return std::vector{12491, 12489};                          // what triggers are good for
    case 10646: return u32{hasClock};
    case 10647: return hasClock ? tAnswer(timebase / output.shortestInterval) : tAnswer(); // fastest updates
    case 10648: return timebase / kLargestOutputDivisor;                   // slowest updates
    case 10651: return listVoltageRanges(board);
    case 10652: return output.isCurrent ? tAnswer(tNumbers{output.lowest, output.highest}) : tAnswer();
    case 10659: return listWirings(board, channel, status);
    case 12253: return hasClock ? tAnswer(getAcquisitionTypes(board)) : tAnswer();
    // clang-format on
    default: return {};
    }
}

}

// The boards that the plug-in serves, one line for each.

#include "plugin/boards/device_descriptor.h"
#include "plugin/support/format_text.h"
#include "plugin/support/listing.h"

namespace nZVQLR100 {
namespace {

using namespace nBoards;

std::string rate(double perSecond) {
    return perSecond >= 1e6 ? format("%.4g MHz", perSecond / 1e6) : format("%.3g kHz", perSecond / 1e3);
}

std::string converters(u32 count, u32 bits, const std::string& speed, double highest, bool isCurrent) {
    return format("%2u x %u bits, %8s, ", count, bits, speed.c_str()) +
           (isCurrent ? format("%g mA", highest * 1e3) : format("%g V", highest));
}

std::string inputs(const tDeviceDescriptor& board) {
    if (!board.analogInput) return "-";
    const tAnalogInput& input = *board.analogInput;
    const bool isCurrent = input.shunt != 0.0;
    return converters(board.inputCount, input.bits, rate(board.timebase->frequency / input.sameChannelTicks),
                      isCurrent ? kLargestShuntCurrent : input.highest, isCurrent);
}

std::string outputs(const tDeviceDescriptor& board) {
    if (!board.analogOutput) return "-";
    const tAnalogOutput& output = *board.analogOutput;
    return converters(board.outputCount, kOutputBits,
                      output.hasClock() ? rate(board.timebase->frequency / output.shortestInterval) : "no clock",
                      output.highest, output.isCurrent);
}

std::string lines(const tDeviceDescriptor& board) {
    if (!board.digital) return "-";
    u32 count = 0;
    for (const tPort& port : board.digital->ports) count += port.lines;
    std::string text = format("%2u", count);
    if (board.clockedDigital)
        text += format(", %2u at ", board.digital->ports[0].lines) + rate(board.clockedDigital->largestInputRate);
    return text;
}

void listBoards(const std::vector<std::string>&, std::ostream& output, tStatus2&) {
    const char* columns = "%-10s%-20s%-33s%-33s%s\n";
    output << format(columns, "product", "board", "analog inputs", "analog outputs", "digital lines");
    const tDeviceDescriptor* previous = nullptr;
    for (const tDeviceDescriptor& board : getDeviceDescriptors()) {
        if (!previous || previous->bus != board.bus) output << '\n';
        output << format(columns, format("0x%04X", board.productID).c_str(), board.getDisplayName().c_str(),
                         inputs(board).c_str(), outputs(board).c_str(), lines(board).c_str());
        previous = &board;
    }
    output << '\n' << getDeviceDescriptors().size() << " boards\n";
}

const tListing listing("boards", listBoards);

}
}

#include "host/digital_lines.h"

#include "framework/attributes/catalogue/timing.h"
#include "framework/values/number_text.h"
#include "framework/values/utf.h"
#include "host/name_lists.h"
#include "host/numbers.h"
#include "plugin/boards/device_descriptor.h"
#include "simulation/digital/digital_engine.h"

using nSimulation::tBoardTime, nSimulation::tDigitalSignal;

namespace {

constexpr char16_t kClockTerminal[] = u"TXF0";

tBoardTime toPeriod(double hertz) {
    if (hertz < 1e-3 || hertz > 1e9)
        throw tUsageError("A digital signal cannot have " + toUtf8(toText(hertz)) + " Hz; expected: 0.001 Hz to 1 GHz");
    return nSimulation::toBoardTime(1.0 / hertz);
}

// Gives "port0/line0:7, port1/line0:3".
std::string listLines(const tDeviceDescriptor& product) {
    std::vector<std::string> ports;
    for (const nBoards::tDigitalChannel& port : product.channels.digital)
        if (port.isPort()) ports.push_back(toUtf8(port.name) + "/line0:" + std::to_string(port.lineCount - 1));
    return join(ports);
}

}

bool tDigitalLines::isDigital(const std::string& name) { return findCaseInsensitive(toUtf16(name), u"port") == 0; }

tDigitalLines::tDigitalLines(const std::string& word, nSimulation::tBoard& simulated)
    : board(simulated), name(toUtf16(word)) {
    tStatus2 status;
    const tDeviceDescriptor& product = *findDeviceDescriptor(board.getOptions().productID, status);
    tMHWConfiguration configuration({}, status);
    const auto names = configuration.getDeviceConfiguration().expandPortPhysicalChannel(board.getGUID(), name, status);
    if (status.isFatal() || !board.digital)
        throw tUsageError("'" + word + "' is no port, line or range of lines of a " + product.getDisplayName() +
                          "; it has " + listLines(product));
    for (const std::u16string& line : names) {
        const nBoards::tDigitalChannel* entry = findDigitalEntry(product.channels, line);
        port = entry->index;
        u32 number = 0;
        while (!(--entry)->isPort()) ++number; // a port is followed by its lines
        lines.push_back(number);
    }
}

u32 tDigitalLines::getValue(tBoardTime time) const {
    u32 value = 0;
    for (u32 i = 0; i < lines.size(); ++i)
        value |= u32(board.digital->lines.read(port, 1u << lines[i], time) != 0) << i;
    return value;
}

void tDigitalSignals::connect(const tDigitalLines& input, const std::string& source) {
    const bool isSquare = source.starts_with("square:");
    const u64 largest = (u64(1) << input.lines.size()) - 1;
    const std::optional<u32> levels = isSquare ? 0 : findInteger<u32>(source);
    if (!levels || *levels > largest)
        throw tUsageError("'" + source + "' is no signal for " + toUtf8(input.name) +
                          "; expected: a whole number from 0 to " + std::to_string(largest) + ", or square:HERTZ");
    for (u32 i = 0; i < input.lines.size(); ++i) {
        const std::u16string& terminal = input.board.digital->lines.getLine(input.port, input.lines[i]).source;
        input.board.terminals.setLevel(terminal, *levels >> i & 1);
        if (isSquare)
            squares[terminal] = toPeriod(toNumber(source.substr(7)));
        else
            squares.erase(terminal);
    }
}

void tDigitalSignals::connectClock(tMeasurementTask& task, double rate, tStatus2& status) {
    clockPeriod = toPeriod(rate);
    task.set(kSampleClockSource, kClockTerminal, status);
}

void tDigitalSignals::setClockRate(double rate) {
    if (clockPeriod && rate != 0.0) clockPeriod = toPeriod(rate);
}

void tDigitalSignals::start(nSimulation::tBoard& board) const {
    constexpr tBoardTime begin = 1; // after the task's start, however coarse the clock is
    std::map<std::u16string, tDigitalSignal> signals;
    for (const auto& [terminal, period] : squares) signals[terminal] = tDigitalSignal::clock(period, begin);
    if (clockPeriod) signals[kClockTerminal] = tDigitalSignal::clock(*clockPeriod, begin + *clockPeriod / 2);
    board.terminals.driveFromNow(signals);
}

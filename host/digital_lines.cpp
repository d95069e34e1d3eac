#include "host/digital_lines.h"

#include "framework/attributes/catalogue/timing.h"
#include "framework/values/utf.h"
#include "host/numbers.h"
#include "plugin/boards/device_descriptor.h"
#include "simulation/digital/digital_engine.h"

using nSimulation::tBoardTime, nSimulation::tDigitalSignal;

namespace {

constexpr char16_t kClockTerminal[] = u"TXF0";

tBoardTime toPeriod(double hertz) {
    if (hertz < 1e-3 || hertz > 1e9) throw tUsageError("A digital signal has a frequency from 0.001 Hz to 1 GHz");
    return nSimulation::toBoardTime(1.0 / hertz);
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
        throw tUsageError("'" + word + "' is no port, line or range of lines of a " + product.getDisplayName());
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
    const u64 levels = isSquare ? 0 : toInteger(source);
    if (levels >> input.lines.size() != 0)
        throw tUsageError("'" + source + "' has more bits than there are lines; expected: at most " +
                          std::to_string((u64(1) << input.lines.size()) - 1));
    for (u32 i = 0; i < input.lines.size(); ++i) {
        const std::u16string& terminal = input.board.digital->lines.getLine(input.port, input.lines[i]).source;
        input.board.terminals.setLevel(terminal, levels >> i & 1);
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

void tDigitalSignals::start(nSimulation::tBoard& board) const {
    constexpr tBoardTime begin = 1; // after the task's start, however coarse the clock is
    std::map<std::u16string, tDigitalSignal> signals;
    for (const auto& [terminal, period] : squares) signals[terminal] = tDigitalSignal::clock(period, begin);
    if (clockPeriod) signals[kClockTerminal] = tDigitalSignal::clock(*clockPeriod, begin + *clockPeriod / 2);
    board.terminals.driveFromNow(signals);
}

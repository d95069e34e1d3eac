#include "host/simulated_board.h"

#include "framework/runtime/driver_broker.h"
#include "framework/status/report.h"
#include "framework/values/utf.h"
#include "host/numbers.h"

#include <cmath>
#include <numbers>

namespace {

// "ai0=2.5"
std::pair<std::string, std::string> split(const std::string& word, char mark) {
    const std::size_t place = word.find(mark);
    if (place == std::string::npos) throw tUsageError(std::string("A '") + mark + "' is missing in '" + word + "'");
    return {word.substr(0, place), word.substr(place + 1)};
}

}

tSimulatedBoard::tSimulatedBoard(tWords& words, tStatus2& status) : machine(status) {
    while (const auto input = words.takeOption("--input")) connections.push_back(*input);
    const u32 productID = toInteger(words.take("The product"));
    product = findDeviceDescriptor(productID, status);
    if (status.isFatal()) return;
    board = &computer.plug({.productID = productID});
    for (const std::string& input : connections) {
        const auto [name, source] = split(input, '=');
        _connect(name, source, status);
    }
    tDriverBroker::startDevice(tDriverProxy(board->getGUID()), status);
}

tSimulatedBoard::~tSimulatedBoard() {
    tStatus2 dropped;
    if (board) tDriverBroker::stopDevice(tDriverProxy(board->getGUID()), dropped);
}

void tSimulatedBoard::_connect(const std::string& input, const std::string& source, tStatus2& status) {
    const auto* channel = findInput(input, status);
    if (!channel) return;
    nSimulation::tAnalogModel& analog = board->getAnalog();
    if (source.starts_with("ao")) {
        if (const auto* output = findOutput(source, status)) analog.connect(output->index, channel->getFirstTerminal());
    } else if (source.starts_with("sine:")) {
        const auto [volts, hertz] = split(source.substr(5), ',');
        const double amplitude = toNumber(volts), pulsation = 2.0 * std::numbers::pi * toNumber(hertz);
        analog.drive(channel->getFirstTerminal(), [=, this](double time) {
            if (!firstLook) firstLook = time;
            return amplitude * std::sin(pulsation * (time - *firstLook));
        });
    } else {
        analog.drive(channel->getFirstTerminal(), nSimulation::constant(toNumber(source)));
    }
}

const nBoards::tInputChannel* tSimulatedBoard::findInput(const std::string& name, tStatus2& status) const {
    if (status.isFatal()) return nullptr;
    const auto* channel = findNamedEntry(product->channels, toUtf16(name));
    if (!channel) raise(status, kUndefined, nZVMDBG100::tReport().onChannel(toUtf16(name)));
    return channel;
}

const nBoards::tChannel* tSimulatedBoard::findOutput(const std::string& name, tStatus2& status) const {
    if (status.isFatal()) return nullptr;
    const auto* channel = findNamedEntryInList(product->channels.outputs, toUtf16(name));
    if (!channel) raise(status, kUndefined, nZVMDBG100::tReport().onChannel(toUtf16(name)));
    return channel;
}

#include "host/simulated_board.h"

#include "framework/runtime/driver_broker.h"
#include "framework/values/utf.h"
#include "host/lab_instruments.h"
#include "host/numbers.h"

#include <cmath>
#include <numbers>

namespace {

std::vector<std::string> takeConnections(tWords& words) {
    std::vector<std::string> connections;
    while (const auto input = words.takeOption("--input")) connections.push_back(*input);
    return connections;
}

std::vector<tSimulatedBoard::tAccessory> takeAccessories(tWords& words) {
    std::vector<tSimulatedBoard::tAccessory> accessories;
    while (const auto word = words.takeOption("--accessory")) {
        const auto [product, connector] = split(word->find('@') == word->npos ? *word + "@0" : *word, '@');
        accessories.push_back({toInteger(product), toInteger(connector)});
    }
    return accessories;
}

const tDeviceDescriptor& takeProduct(tWords& words) {
    const std::string number = words.take("The product");
    i32 unknown = 0;
    if (const auto* product = findDeviceDescriptor(toInteger(number), unknown)) return *product;
    throw tUsageError("'" + number + "' is no product; ./run boards lists them");
}

template <class Channel> const Channel& known(const Channel* channel, const std::string& name, const char* kind,
                                              const tDeviceDescriptor& board) {
    if (channel) return *channel;
    throw tUsageError("'" + name + "' is no " + kind + " of a " + std::string(board.getDisplayName()));
}

}

tSimulatedBoard::tSimulatedBoard(tWords& words, tStatus2& status)
    : connections(takeConnections(words)), accessories(takeAccessories(words)), product(takeProduct(words)),
      machine(status), board(computer.plug({.productID = product.productID})) {
    for (const std::string& connection : connections) {
        const auto [input, source] = split(connection, '=');
        _connect(input, source);
    }
    for (const auto& [productID, connector] : accessories) computer.cable(board, productID, connector);
    tDriverBroker::startDevice(tDriverProxy(board.getGUID()), status);
}

tSimulatedBoard::~tSimulatedBoard() {
    tStatus2 dropped;
    tDriverBroker::stopDevice(tDriverProxy(board.getGUID()), dropped);
}

void tSimulatedBoard::_connect(const std::string& input, const std::string& source) {
    if (tDigitalLines::isDigital(input)) return digitalSignals.connect({input, board}, source);
    const auto isNamed = [&](std::u16string_view name) { return compareCaseInsensitive(toUtf16(input), name) == 0; };
    const u32 terminal = isNamed(u"ATXF0")   ? nSimulation::kFirstTriggerInput
                         : isNamed(u"ATXF1") ? nSimulation::kFirstTriggerInput + 1
                                             : getInput(input).getFirstTerminal();
    nSimulation::tAnalogModel& analog = board.getAnalog();
    if (source.starts_with("sine:")) {
        const auto [volts, hertz] = split(source.substr(5), ',');
        const double amplitude = toNumber(volts), pulsation = 2.0 * std::numbers::pi * toNumber(hertz);
        analog.drive(terminal, [=, this](double time) {
            if (!firstLook) firstLook = time;
            return amplitude * std::sin(pulsation * (time - *firstLook));
        });
    } else if (source.starts_with("amps:")) {
        const double amperes = toNumber(source.substr(5)), shunt = product.analogInput->shunt;
        if (isNamed(u"dmm"))
            board.instruments->multimeter.current = nSimulation::constant(amperes);
        else if (shunt != 0.0)
            analog.drive(terminal, nSimulation::constant(amperes * shunt));
        else
            throw tUsageError("'" + input + "' does not measure currents");
    } else if (source.starts_with("ohms:")) {
        if (!isNamed(u"dmm")) throw tUsageError("'" + input + "' does not measure resistances");
        board.instruments->multimeter.resistor = toNumber(source.substr(5));
    } else if (const auto volts = findNumber(source)) {
        analog.drive(terminal, nSimulation::constant(*volts));
    } else if (auto* instrument = findInstrument(*this, getOutput(source))) {
        instrument->connect(terminal);
    } else {
        analog.connect(getOutput(source).index, terminal);
    }
}

const nBoards::tInputChannel& tSimulatedBoard::getInput(const std::string& name) const {
    return known(findNamedEntry(product.channels, toUtf16(name)), name, "input", product);
}

const nBoards::tChannel& tSimulatedBoard::getOutput(const std::string& name) const {
    const tCaseInsensitiveBasicString wanted = toUtf16(name);
    for (const nBoards::tChannel& supply : product.channels.powerSupplies)
        if (wanted == std::u16string_view(supply.name)) return supply;
    if (const auto* generator = findNamedEntryInList(product.channels.functionGenerators, wanted)) return *generator;
    return known(findNamedEntryInList(product.channels.outputs, wanted), name, "output", product);
}

#include "host/simulated_board.h"

#include "framework/runtime/driver_broker.h"
#include "framework/values/utf.h"
#include "host/accessories.h"
#include "host/frequency_output.h"
#include "host/lab_instruments.h"
#include "host/name_lists.h"
#include "host/product.h"

#include <cmath>
#include <numbers>

namespace {

std::vector<std::string> takeAll(tWords& words, const std::string& option) {
    std::vector<std::string> values;
    while (const auto value = words.takeOption(option)) values.push_back(*value);
    return values;
}

void refuseCounter(const std::string& name, const tDeviceDescriptor& product) {
    if (!findNamedEntryInList(product.channels.counters, toUtf16(name)) || isFrequencyOutput(name)) return;
    throw tUsageError("'" + name + "' is a counter, and no task serves counters; expected: an analog or a digital " +
                      "channel, the frequency output or an instrument");
}

// Gives "ai0 to ai15, dmm", without the channels that are for the board itself.
template <class... Lists> std::string listNames(const Lists&... lists) {
    std::vector<std::string> names;
    const auto add = [&](const auto& list) {
        for (const nBoards::tChannel& channel : list)
            if (const std::string name = toUtf8(channel.name); !name.starts_with('_')) names.push_back(name);
    };
    (add(lists), ...);
    return joinRanges(names);
}

std::string listOutputs(const nBoards::tChannels& channels) {
    return listNames(channels.outputs, channels.functionGenerators, channels.powerSupplies);
}

// ATXF0 and ATXF1, on boards that can compare with them or take a reference from them.
std::optional<u32> findTriggerInput(const tDeviceDescriptor& product, const std::string& name) {
    const auto* const trigger = product.getAnalogTrigger();
    for (const auto terminals :
         {trigger ? trigger->terminals : std::span<const std::string_view>(), product.getReferenceTerminals()})
        for (const std::string_view terminal : terminals)
            if (terminal.starts_with("ATXF") && compareCaseInsensitive(toUtf16(name), toUtf16(terminal)) == 0)
                return nSimulation::kFirstTriggerInput + static_cast<u32>(terminal.back() - '0');
    return {};
}

}

tSimulatedBoard::tSimulatedBoard(tWords& words, tStatus2& status)
    : connections(takeAll(words, "--input")), accessories(takeAll(words, "--accessory")), product(takeProduct(words)),
      machine(status), board(computer.plug({.productID = product.productID})) {
    for (const std::string& connection : connections) {
        const auto [input, source] = split(connection, '=', "INPUT=VOLTS");
        _connect(input, source);
    }
    for (const auto& [productID, connector] : toAccessories(accessories, product, getPlugin(), status))
        computer.cable(board, productID, connector);
    tDriverBroker::startDevice(tDriverProxy(board.getGUID()), status);
}

tSimulatedBoard::~tSimulatedBoard() {
    tStatus2 dropped;
    tDriverBroker::stopDevice(tDriverProxy(board.getGUID()), dropped);
}

void tSimulatedBoard::_connect(const std::string& input, const std::string& source) {
    if (tDigitalLines::isDigital(input)) return digitalSignals.connect({input, board}, source);
    const auto isNamed = [&](std::u16string_view name) { return compareCaseInsensitive(toUtf16(input), name) == 0; };
    const std::optional<u32> triggerInput = findTriggerInput(product, input);
    const u32 terminal = triggerInput ? *triggerInput : getInput(input).getFirstTerminal();
    nSimulation::tAnalogModel& analog = board.getAnalog();
    if (source.starts_with("sine:")) {
        const auto [volts, hertz] = split(source.substr(5), ',', "sine:VOLTS,HERTZ");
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
            throw tUsageError("'" + input +
                              "' does not measure currents; a lab board's dmm and the inputs of a current board do");
    } else if (source.starts_with("ohms:")) {
        if (!isNamed(u"dmm")) throw tUsageError("'" + input + "' does not measure resistances; a lab board's dmm does");
        const double ohms = toNumber(source.substr(5));
        if (ohms < 0.0) throw tUsageError("'" + source + "' is no resistor; expected: 0 ohms or more");
        board.instruments->multimeter.resistor = ohms;
    } else if (const auto volts = findNumber(source)) {
        analog.drive(terminal, nSimulation::constant(*volts));
    } else if (const nBoards::tChannel* output = _findOutput(source); !output) {
        throw tUsageError(
            "'" + source + "' is no signal for " + input +
            "; expected: a number of volts, sine:VOLTS,HERTZ, amps:AMPERES, ohms:OHMS or an analog output (" +
            listOutputs(product.channels) + ")");
    } else if (auto* instrument = findInstrument(*this, *output)) {
        instrument->connect(terminal);
    } else {
        analog.connect(output->index, terminal);
    }
}

const nBoards::tInputChannel& tSimulatedBoard::getInput(const std::string& name) const {
    if (const auto* input = findNamedEntry(product.channels, toUtf16(name))) return *input;
    refuseCounter(name, product);
    throw tUsageError("'" + name + "' is no analog input of a " + product.getDisplayName() + "; it has " +
                      listNames(product.channels.inputs, product.channels.internal));
}

const nBoards::tChannel& tSimulatedBoard::getOutput(const std::string& name) const {
    if (const auto* output = _findOutput(name)) return *output;
    refuseCounter(name, product);
    throw tUsageError("'" + name + "' is no analog output of a " + product.getDisplayName() + "; it has " +
                      listOutputs(product.channels));
}

const nBoards::tChannel* tSimulatedBoard::_findOutput(const std::string& name) const {
    const tCaseInsensitiveBasicString wanted = toUtf16(name);
    for (const nBoards::tChannel& supply : product.channels.powerSupplies)
        if (wanted == std::u16string_view(supply.name)) return &supply;
    if (const auto* generator = findNamedEntryInList(product.channels.functionGenerators, wanted)) return generator;
    return findNamedEntryInList(product.channels.outputs, wanted);
}

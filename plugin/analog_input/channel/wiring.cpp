#include "plugin/analog_input/channel/wiring.h"

#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/wiring.h"
#include "plugin/analog_input/attribute_lists.h"
#include "plugin/support/find_record.h"
#include "plugin/support/text_conversion.h"

namespace nZVQLX100 {
namespace {

constexpr std::string_view kBridgeModule = "ZV-4480";
constexpr i32 kFirstExcitation = 400, kSecondExcitation = 404; // how far these terminals lie behind that of the channel

template <class... Values> std::u16string format(const char* text, Values... values) {
    return formatWide(63, text, values...);
}

class tPins {
  public:
    explicit tPins(const nBoards::tConnector& connector) : pinout(connector.pinout) {}

    const nBoards::tPin* find(i32 terminal) const {
        return findRecordByKey(pinout, &nBoards::tPin::terminal, terminal);
    }
    // Empty when the connector does not have the terminal.
    std::u16string getPin(i32 terminal) const {
        const auto* pin = find(terminal);
        return pin ? format("%d", pin->pin) : std::u16string();
    }
    std::u16string getPinOfChannel(i32 channel, i32 terminal) const {
        const auto* pin = find(terminal);
        return pin ? format("CH%d/%d", channel, pin->pin) : std::u16string();
    }

  private:
    std::span<const nBoards::tPin> pinout;
};

using tTextsByID = std::map<u32, std::u16string>;

tTextsByID describeInput(const tPins& pins, const tWiringQuestion& question) {
    const i32 first = static_cast<i32>(question.terminals.first), second = static_cast<i32>(question.terminals.second);
    const bool isVoltage = question.excitation == tExcitationVoltageOrCurrent::voltage;
    const bool isGrounded = question.terminals.second == nBoards::nTerminal::ground;
    const auto* pin = pins.find(first);
    if (!pin) pin = pins.find(second);
    return {{kWiringConnector, pin ? std::u16string(pin->connector) : u""},
            {kWiringPositiveInput, pins.getPin(first)},
            {kWiringNegativeInput, isGrounded && pins.find(first) ? format("AIGND/%d", first) : pins.getPin(second)},
            {isVoltage ? kWiringPositiveVoltage : kWiringPositiveCurrent, pins.getPin(first + kFirstExcitation)},
            {isVoltage ? kWiringNegativeVoltage : kWiringNegativeCurrent, pins.getPin(first + kSecondExcitation)}};
}

tTextsByID describeBridge(const tPins& pins, const tWiringQuestion& question) {
    const i32 channel = static_cast<i32>(question.terminals.first),
              second = static_cast<i32>(question.terminals.second);
    tTextsByID texts;
    if (question.excitationSource == tExcitationSource::external)
        texts = {{kWiringPositiveExcitation, u"EX+"}, {kWiringNegativeExcitation, u"EX-"}};
    const auto* pin = pins.find(channel);
    if (!pin) return texts;
    texts[kWiringConnector] = pin->connector;
    if (question.bridge == tBridgeConfiguration::quarter) {
        texts[kWiringPositiveInput] = format("CH%d/IN+", channel);
        texts[kWiringPositiveVoltage] = format("CH%d/EX+", channel);
        texts[kWiringQuarterBridge] = format("CH%d/QTR", channel);
        texts[kWiringAccessoryName] = widenBytes(kBridgeModule) + u"_qtr";
    } else {
        texts[kWiringPositiveInput] = pins.getPinOfChannel(channel, channel);
        texts[kWiringNegativeInput] = pins.getPinOfChannel(channel, second);
        texts[kWiringPositiveVoltage] = pins.getPinOfChannel(channel, channel + kFirstExcitation);
        texts[kWiringNegativeVoltage] = pins.getPinOfChannel(channel, channel + kSecondExcitation);
    }
    return texts;
}

}

std::map<u32, std::u16string> describeWiring(const nBoards::tConnector& connector, const tWiringQuestion& question) {
    const tPins pins(connector);
    return connector.typeName == kBridgeModule ? describeBridge(pins, question) : describeInput(pins, question);
}

bool tAIWiringSubExpert::answers(u32 id) { return kAIWiringAttributes.indexOf(id) != kNoAttribute; }

void tAIWiringSubExpert::initialize(const tInputDevice& inputDevice, tQIOAttributeMap& channel, tStatus2& status) {
    device = &inputDevice;
    channelAttributes = &channel;
    attributes.initialize(&inputDevice.task, kAIWiringAttributes);
    for (auto& text : texts) {
        attributes.addAttribute(text, status);
        text.setDefaultValue(u"", status);
    }
}

nZVMEL200::iAttribute* tAIWiringSubExpert::queryAttribute(u32 id, const tTerminalNumbers& terminals, tStatus2& status) {
    if (status.isFatal() || !_isOffered(id)) return nullptr;
    const auto read = [&](auto attribute) {
        return getActualValue(attribute, channelAttributes->getAttribute(attribute, status), status);
    };
    const tWiringQuestion question{terminals, read(kExcitationQuantity), read(kExcitationSource),
                                   read(kBridgeConfiguration)};
    auto described = describeWiring(*device->board.connector, question);
    for (auto& text : texts) text.setActualValue(described[text.getID()]);
    return attributes.getAttribute(id, status);
}

bool tAIWiringSubExpert::_isOffered(u32 id) const {
    const auto& conditioning = device->board.analogInput->conditioning;
    const std::string_view module = device->board.connector->typeName;
    switch (id) {
    case kWiringQuarterBridge: return conditioning.bridge && !conditioning.bridge->quarterInOhms;
    case kWiringPositiveExcitation:
    case kWiringNegativeExcitation:
        return module == kBridgeModule ||
               (conditioning.frontEnd == nBoards::tFrontEnd::excitationPins && module.find("37PinDSub") != module.npos);
    default: return true;
    }
}

}

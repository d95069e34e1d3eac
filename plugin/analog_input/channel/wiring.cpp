#include "plugin/analog_input/channel/wiring.h"

#include "plugin/analog_input/attribute_lists.h"
#include "plugin/support/find_record.h"
#include "plugin/support/text_conversion.h"

namespace nZVQLX100 {
namespace {

constexpr u32 kPositiveInput = 8654, kNegativeInput = 8655, kConnector = 8853, kCompletionModule = 8650,
              kPositiveVoltage = 8659, kNegativeVoltage = 8660, kPositiveCurrent = 8657, kNegativeCurrent = 8658,
              kQuarterBridge = 8677, kPositiveExcitation = 10676, kNegativeExcitation = 10677;
constexpr u32 kExcitationSource = 6132, kVoltageOrCurrent = 6134, kBridgeConfiguration = 135;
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

using tTexts = std::map<u32, std::u16string>;

tTexts describeInput(const tPins& pins, const tWiringQuestion& question) {
    const i32 first = static_cast<i32>(question.terminals.first), second = static_cast<i32>(question.terminals.second);
    const bool isVoltage = question.excitation == tExcitationVoltageOrCurrent::voltage;
    const bool isGrounded = question.terminals.second == nBoards::nTerminal::ground;
    const auto* pin = pins.find(first);
    if (!pin) pin = pins.find(second);
    return {{kConnector, pin ? std::u16string(pin->connector) : u""},
            {kPositiveInput, pins.getPin(first)},
            {kNegativeInput, isGrounded && pins.find(first) ? format("AIGND/%d", first) : pins.getPin(second)},
            {isVoltage ? kPositiveVoltage : kPositiveCurrent, pins.getPin(first + kFirstExcitation)},
            {isVoltage ? kNegativeVoltage : kNegativeCurrent, pins.getPin(first + kSecondExcitation)}};
}

tTexts describeBridge(const tPins& pins, const tWiringQuestion& question) {
    const i32 channel = static_cast<i32>(question.terminals.first),
              second = static_cast<i32>(question.terminals.second);
    tTexts texts;
    if (question.excitationSource == tExcitationSource::external)
        texts = {{kPositiveExcitation, u"EX+"}, {kNegativeExcitation, u"EX-"}};
    const auto* pin = pins.find(channel);
    if (!pin) return texts;
    texts[kConnector] = pin->connector;
    if (question.bridge == tBridgeConfiguration::quarter) {
        texts[kPositiveInput] = format("CH%d/IN+", channel);
        texts[kPositiveVoltage] = format("CH%d/EX+", channel);
        texts[kQuarterBridge] = format("CH%d/QTR", channel);
        texts[kCompletionModule] = widenBytes(kBridgeModule) + u"_qtr";
    } else {
        texts[kPositiveInput] = pins.getPinOfChannel(channel, channel);
        texts[kNegativeInput] = pins.getPinOfChannel(channel, second);
        texts[kPositiveVoltage] = pins.getPinOfChannel(channel, channel + kFirstExcitation);
        texts[kNegativeVoltage] = pins.getPinOfChannel(channel, channel + kSecondExcitation);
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
    for (tText& text : texts) {
        attributes.addAttribute(text, status);
        text.setDefaultValue(u"", status);
    }
}

nZVMEL200::iAttribute* tAIWiringSubExpert::queryAttribute(u32 id, const tTerminalNumbers& terminals, tStatus2& status) {
    if (status.isFatal() || !_isOffered(id)) return nullptr;
    const auto read = [&](u32 attribute) {
        auto* found = castToAttribute<tAttribute<i32>>(channelAttributes->getAttribute(attribute, status), status);
        return found ? found->getActualValue(status) : 0;
    };
    const tWiringQuestion question{terminals, tExcitationVoltageOrCurrent(read(kVoltageOrCurrent)),
                                   tExcitationSource(read(kExcitationSource)),
                                   tBridgeConfiguration(read(kBridgeConfiguration))};
    auto described = describeWiring(*device->board.connector, question);
    for (tText& text : texts) text.setActualValue(described[text.getID()]);
    return attributes.getAttribute(id, status);
}

bool tAIWiringSubExpert::_isOffered(u32 id) const {
    const auto& conditioning = device->board.analogInput->conditioning;
    const std::string_view module = device->board.connector->typeName;
    switch (id) {
    case kQuarterBridge: return conditioning.bridge && !conditioning.bridge->quarterInOhms;
    case kPositiveExcitation:
    case kNegativeExcitation:
        return module == kBridgeModule ||
               (conditioning.frontEnd == nBoards::tFrontEnd::screwTerminals && module.find("37PinDSub") != module.npos);
    default: return true;
    }
}

}

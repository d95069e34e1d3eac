/*
 * Answers queries for four wiring attributes itself and passes the others on to the parent expert.
 * The four are created on the first such query, and the pins are read from the parent again on
 * each one, so they follow its changes. On the way, the pin names of the board are translated into
 * those of the accessory by means of its description. Without a description the parent is not
 * asked for them, and they stay empty.
 */
#include "plugin/accessories/connection_channel_expert.h"

#include "framework/values/number_text.h"
#include "plugin/support/find_record.h"
#include "plugin/support/number_parsing.h"
#include "plugin/support/text_conversion.h"

namespace nZVQLX100 {
namespace {

constexpr u32 kOwnAttributes[]{kWiringAccessoryName, kWiringPositiveInput, kWiringNegativeInput, kWiringConnector};

u32 toNumber(std::u16string_view text) { return static_cast<u32>(parseSigned(toUtf8(text))); }

// What the accessory calls a pin of the board; empty when it has names, but none for this one.
std::u16string translatePin(const tAccessoryDescription& accessory, const std::u16string& pin) {
    // An accessory without a table of names keeps those of the board, so the pin passes through
    // unchanged.
    if (accessory.terminalNames.empty()) return pin;
    const auto* const found = findRecordByKey(accessory.terminalNames, &tTerminalNameEntry::pin, toNumber(pin));
    return found ? widenBytes(found->name) : u"";
}

// The board names the ground of channel 3 "AIGND/3". A ground pin that is not documented is empty.
std::u16string translateNegativePin(const tAccessoryDescription& accessory, const std::u16string& pin) {
    constexpr std::u16string_view kGround = u"AIGND/";
    // Only a match at position 0 makes it a ground pin; other pins go through the table of names.
    if (findCaseInsensitive(pin, kGround) != 0) return translatePin(accessory, pin);
    // "AIGND/3" leaves "3" behind the six characters of the prefix, which selects groundPins[3];
    // an accessory with three ground pins or fewer gives an empty text.
    const u32 channel = toNumber(pin.substr(kGround.size()));
    return channel < accessory.groundPins.size() ? toText(u64(accessory.groundPins[channel])) : u"";
}

}

tConnectionChannelExpert::tConnectionChannelExpert(nZVMEL200::iTaskFacade& owner, iChannelExpert& parentExpert,
                                                   std::u16string_view name, const tAccessoryDescription* description,
                                                   tStatus2& status)
    : accessory(description && description->hasConnection ? description : nullptr) {
    initialize(name, owner, &parentExpert, status);
}

nZVMEL200::iAttribute* tConnectionChannelExpert::queryChannelAttributePtr(u32 id, tStatus2& status) {
    if (std::ranges::count(kOwnAttributes, id) == 0) return parent->queryChannelAttributePtr(id, status);
    guarded(status, [&] {
        if (!attributes) createAttributes(status);
        if (accessory) fillPins(status);
    });
    // A failed createAttributes leaves the pointer null, so the status has to be checked before
    // the list is used.
    if (status.isFatal()) return nullptr;
    const auto own = attributes->list();
    // The search cannot miss, since kOwnAttributes holds the same four identifiers as the list; an
    // attribute that is added to one has to be added to the other.
    return *std::ranges::find(own, id, [](const auto* attribute) { return attribute->getID(); });
}

// Builds a local object and keeps it only when everything went well, so after a failure the next
// query starts afresh.
void tConnectionChannelExpert::createAttributes(tStatus2& status) {
    auto created = std::make_unique<tAttributes>();
    for (auto* attribute : created->list()) {
        attribute->setOwner(task);
        attribute->setDefaultValue(u"", status);
    }
    if (accessory) {
        const std::u16string name = askParent(kWiringAccessoryName, status);
        // A name that the parent already gives takes precedence over the one in the description.
        created->accessoryName.setDefaultValue(name.empty() ? widenBytes(accessory->name) : name, status);
    }
    if (status.isNotFatal()) attributes = std::move(created);
}

void tConnectionChannelExpert::fillPins(tStatus2& status) {
    const std::u16string positive = askParent(kWiringPositiveInput, status),
                         connector = askParent(kWiringConnector, status),
                         negative = askParent(kWiringNegativeInput, status);
    // All three texts are read before one is written, so a failed read does not leave new pins
    // beside old ones.
    if (status.isFatal()) return;
    attributes->positive.setActualValue(translatePin(*accessory, positive));
    attributes->connector.setActualValue(connector);
    attributes->negative.setActualValue(translateNegativePin(*accessory, negative));
}

std::u16string tConnectionChannelExpert::askParent(u32 id, tStatus2& status) {
    auto* const attribute = castToAttribute<tAttribute<tText>>(parent->queryChannelAttributePtr(id, status), status);
    return attribute ? attribute->getActualValue(status).getText() : u"";
}

}

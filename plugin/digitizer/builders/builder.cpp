/*
 * Gives builders their references to the wiring's attributes, EEPROM map, k and u fields and
 * routes, and builds the reports with which they refuse a value. Builders copy none of these, so
 * what the wiring refers to must outlive them.
 */
#include "plugin/digitizer/builders/builder.h"

namespace nZVHSDE4QLR100 {

tBuilderReport::tBuilderReport(const nZVORB100::tGUID& device) { ofDevice(device); }

tBuilderReport& tBuilderReport::item(tReportKey key, const tReportedValue& shown) {
    // The visitor hands add the value in the type that the variant holds, not the variant itself.
    std::visit([&](const auto& content) { add(key, content); }, shown.content);
    return *this;
}

tBuilderReport& tBuilderReport::naming(u32 attribute) {
    attributeID(attribute);
    return *this;
}

tBuilderReport& tBuilderReport::choices() { return listOf(std::vector<u32>()); }

// Takes over a pointer that must have no other owner; the list deletes the builder.
void tWiring::keep(tDependency* builder) { builders.push_back(std::unique_ptr<tDependency>(builder)); }

tBuilder::tBuilder(const tWiring& wiring, const tAttributeBlock& ownBlock)
    : tGavrikSettingsBuilder(wiring.context), attributes(wiring.attributes), eeprom(wiring.eeprom), k(wiring.k),
      u(wiring.u), routes(wiring.routes), block(ownBlock), wiringStatus(wiring.status) {}

tChannelBuilder::tChannelBuilder(const tWiring& wiring, u32 index)
    : tBuilder(wiring, wiring.attributes.channel(index)), channelIndex(index), channel(attributes.channel(index)),
      kChannel(k.channels.at(index)), uChannel(u.channels.at(index)) {}

tBuilderReport tChannelBuilder::report() const {
    return tBuilder::report().item(tReportKey::channelName, channel.get(kChannelName).getRequestedValue());
}

}

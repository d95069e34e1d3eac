#include "framework/devices/hardware_configuration.h"

#include "framework/broker/instance.h"
#include "framework/status/catalogue/channels.h"
#include "framework/status/report.h"
#include "framework/values/case_folding.h"

#include <algorithm>

DEFINE_IDENTITY(nZVMHWCF100::iParentPhysicalChannelMapper);
DEFINE_IDENTITY(nZVMHWCF100::iPhysicalChannelSupplier);

namespace nZVMHWCF100 {
namespace {

using tChannels = std::vector<tPhysicalChannelInfo>;

const tPhysicalChannelInfo* findChannel(const tChannels& channels, std::u16string_view name) {
    const auto isName = [&](std::u16string_view known) { return compareCaseInsensitive(known, name) == 0; };
    const auto found = std::ranges::find_if(channels, [&](const auto& channel) {
        return isName(channel.name) || std::ranges::any_of(channel.aliases, isName);
    });
    return found == channels.end() ? nullptr : &*found;
}

// The first and the last line that "port0/line0:3" or "port0/line0" names.
std::pair<const tPhysicalChannelInfo*, const tPhysicalChannelInfo*> findLines(const tChannels& channels,
                                                                              std::u16string_view name) {
    const std::size_t colon = name.rfind(u':');
    const std::u16string_view firstName = name.substr(0, colon);
    const tPhysicalChannelInfo* const first = findChannel(channels, firstName);
    if (!first || !first->isLine) return {};
    if (colon == name.npos) return {first, first};
    const std::size_t lastLetter = firstName.find_last_not_of(u"0123456789");
    const tPhysicalChannelInfo* const last =
        findChannel(channels, std::u16string(firstName.substr(0, lastLetter + 1)).append(name.substr(colon + 1)));
    if (!last || !last->isLine || last->portNumber != first->portNumber) return {};
    return {first, last};
}

}

tMHWConfiguration::tMHWConfiguration(std::string_view hostName, tStatus2& status) {
    devices.store = tConfigurationStore::find(hostName, status);
    if (devices.store) devices.devices = devices.store->getDevices();
}

const tConfigurationStore* tDeviceConfiguration::getStorage(tStatus2& status) const {
    if (!store) raise(status, kNullPointer);
    return status.isFatal() ? nullptr : store;
}

std::vector<tConnectedAccessory> tDeviceConfiguration::getConnectedAccessoriesForDevice(const tGUID& device,
                                                                                        tStatus2& status) const {
    if (!getStorage(status)) return {};
    return store->getConnectedAccessories(device, status);
}

tExpertChain tDeviceConfiguration::getExpertChain(const tGUID& device, const tPhysicalChannelInfo& channel,
                                                  tStatus2& status) {
    const tConfiguredDevice* known = findDevice(devices, device, status);
    if (!known) return {};
    const tExpertChainEntry own{device, {channel.name}, channel.expertClass};
    if (known->channelMapperClass.empty()) return {own};
    auto& mapper = mappers[device];
    if (!mapper) mapper = createInstanceOf<iParentPhysicalChannelMapper>(known->channelMapperClass, status);
    tExpertChain chain;
    if (mapper) mapper->mapParentPhysicalChannel(configuration, own, chain, status);
    if (status.isFatal()) chain.clear();
    return chain;
}

u32 tDeviceConfiguration::getProductNumber(const tGUID& device, tStatus2& status) const {
    return getStorage(status) ? store->getNumber(device, tDeviceProperty::kProductNumber, status) : 0;
}

u32 tDeviceConfiguration::getBusType(const tGUID& device, tStatus2& status) const {
    const tConfiguredDevice* known = findDevice(devices, device, status);
    return known ? known->busType : kUnknownBusType;
}

bool tDeviceConfiguration::getPhantomDeviceState(const tGUID& device, tStatus2& status) const {
    const tConfiguredDevice* known = findDevice(devices, device, status);
    if (!known) return false;
    const auto state = known->numbers.find(tDeviceProperty::kIsWithoutHardware);
    return state != known->numbers.end() && state->second != 0;
}

std::u16string tDeviceConfiguration::getDeviceIdentifier(const tGUID& device, tStatus2& status) const {
    const tConfiguredDevice* known = findDevice(devices, device, status);
    return known ? known->name : std::u16string();
}

nZVORB100::tGUID tDeviceConfiguration::getDeviceGuidByDeviceIdentifier(std::u16string_view name,
                                                                       tStatus2& status) const {
    const tConfiguredDevice* known = findDevice(devices, name, status);
    return known ? known->guid : tGUID();
}

const tChannels& tDeviceConfiguration::getPhysicalChannels(const tGUID& device, tStatus2& status) {
    static const tChannels none;
    const tConfiguredDevice* known = findDevice(devices, device, status);
    if (!known || known->channelSupplierClass.empty()) return none;
    const auto asked = channels.find(device);
    if (asked != channels.end()) return asked->second;

    const auto supplier = createInstanceOf<iPhysicalChannelSupplier>(known->channelSupplierClass, status);
    if (status.isFatal()) return none;
    tChannels supplied;
    supplier->supplyPhysicalChannels(device, supplied, configuration, status);
    if (status.isFatal()) return none;
    return channels.emplace(device, std::move(supplied)).first->second;
}

const tPhysicalChannelInfo* tDeviceConfiguration::findPhysicalChannel(const tGUID& device, std::u16string_view name,
                                                                      tStatus2& status) {
    return findChannel(getPhysicalChannels(device, status), name);
}

tDeviceConfiguration::tNames
tDeviceConfiguration::expandPortPhysicalChannel(const tGUID& device, std::u16string_view name, tStatus2& status) {
    const tChannels& all = getPhysicalChannels(device, status);
    if (status.isFatal()) return {};
    const tPhysicalChannelInfo* const port = findChannel(all, name);
    if (port && port->isPort) return port->expansion;
    const auto [first, last] = findLines(all, name);
    if (!first) {
        raise(status, kNoSuchPhysicalChannel, nZVMDBG100::tReport().onChannel(std::u16string(name)));
        return {};
    }
    tNames lines;
    for (const auto* line = first;; line += first <= last ? 1 : -1) {
        lines.push_back(line->name);
        if (line == last) return lines;
    }
}

u32 tDeviceConfiguration::getNumLinesInPort(const tGUID& device, std::u16string_view name, tStatus2& status) {
    const tPhysicalChannelInfo* const port = findPhysicalChannel(device, name, status);
    return port && port->isPort ? static_cast<u32>(port->expansion.size()) : 0;
}

tDeviceConfiguration::tNames
tDeviceConfiguration::getFilteredDevicePhysicalChannelsFromUsageType(std::u16string_view deviceName, u32 usageType,
                                                                     tStatus2& status) {
    const tGUID device = getDeviceGuidByDeviceIdentifier(deviceName, status);
    tNames names;
    for (const tPhysicalChannelInfo& channel : getPhysicalChannels(device, status))
        if (std::ranges::count(channel.usageTypes, usageType) != 0)
            names.push_back(std::u16string(deviceName) + u"/" + channel.name);
    return names;
}

}

#include "framework/devices/configuration_store.h"

#include "framework/platform/host_name.h"

#include <algorithm>

namespace {

constexpr i32 kNoConfiguration = static_cast<i32>(0x80004005), kUnknownDevice = -50401, kNoSuchProperty = -50303;

tByHost<tConfigurationStore> stores;

// The value in these devices, which may be constant, or null.
template <class Devices> auto findProperty(Devices& devices, const nZVORB100::tGUID& device,
                                           const nZVORB100::tGUID& capability, u32 property, tStatus2& status)
    -> decltype(&devices.front().capabilities.begin()->second.begin()->second) {
    if (status.isFatal()) return nullptr;
    const auto found = std::ranges::find(devices, device, &tConfiguredDevice::guid);
    if (found == devices.end()) {
        raise(status, kUnknownDevice);
        return nullptr;
    }
    if (const auto properties = found->capabilities.find(capability); properties != found->capabilities.end())
        if (const auto value = properties->second.find(property); value != properties->second.end())
            return &value->second;
    raise(status, kNoSuchProperty);
    return nullptr;
}

}

tConfigurationStore::tConfigurationStore(std::string_view hostName) { stores.add(hostName, *this); }
tConfigurationStore::~tConfigurationStore() { stores.remove(*this); }

tConfigurationStore* tConfigurationStore::find(std::string_view hostName, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    tConfigurationStore* store = stores.find(hostName);
    if (!store) raise(status, kNoConfiguration);
    return store;
}

void tConfigurationStore::addDevice(tConfiguredDevice device) {
    const std::lock_guard guard(lock);
    std::erase_if(devices, [&](const tConfiguredDevice& known) { return known.guid == device.guid; });
    devices.push_back(std::move(device));
}

std::vector<tConfiguredDevice> tConfigurationStore::getDevices() const {
    const std::lock_guard guard(lock);
    return devices;
}

void tConfigurationStore::setProperty(const tGUID& device, const tGUID& capability, u32 property,
                                      std::span<const u8> value, tStatus2& status) {
    const std::lock_guard guard(lock);
    if (auto* stored = findProperty(devices, device, capability, property, status))
        stored->assign(value.begin(), value.end());
}

std::vector<u8> tConfigurationStore::getProperty(const tGUID& device, const tGUID& capability, u32 property,
                                                 tStatus2& status) const {
    const std::lock_guard guard(lock);
    const auto* stored = findProperty(devices, device, capability, property, status);
    return stored ? *stored : std::vector<u8>();
}

#include "framework/devices/configuration_store.h"

#include "framework/platform/host_name.h"
#include "framework/status/catalogue/platform.h"
#include "framework/status/report.h"
#include "framework/values/case_folding.h"

#include <algorithm>

namespace {

tByHost<tConfigurationStore> stores;

// The device among these, which may be constant, or null.
template <class Devices> auto find(Devices& devices, const nZVORB100::tGUID& device, tStatus2& status)
    -> decltype(devices.data()) {
    if (status.isFatal()) return nullptr;
    const auto found = std::ranges::find(devices, device, &tConfiguredDevice::guid);
    if (found != devices.end()) return &*found;
    raise(status, kUnknownDevice);
    return nullptr;
}

// A device's value, or null.
template <class Devices> auto findProperty(Devices& devices, const nZVORB100::tGUID& device,
                                           const nZVORB100::tGUID& capability, u32 property, tStatus2& status)
    -> decltype(&devices.front().capabilities.begin()->second.begin()->second) {
    const auto found = find(devices, device, status);
    if (!found) return nullptr;
    if (const auto properties = found->capabilities.find(capability); properties != found->capabilities.end())
        if (const auto value = properties->second.find(property); value != properties->second.end())
            return &value->second;
    raise(status, kNoSuchProperty);
    return nullptr;
}

}

const tConfiguredDevice* findDevice(std::span<const tConfiguredDevice> devices, const nZVORB100::tGUID& device,
                                    tStatus2& status) {
    return find(devices, device, status);
}

const tConfiguredDevice* findDevice(std::span<const tConfiguredDevice> devices, std::u16string_view name,
                                    tStatus2& status) {
    if (status.isFatal()) return nullptr;
    const auto found = std::ranges::find_if(
        devices, [&](const tConfiguredDevice& known) { return compareCaseInsensitive(known.name, name) == 0; });
    if (found != devices.end()) return &*found;
    raise(status, kUnknownDevice, aboutDevice(std::u16string(name)));
    return nullptr;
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

nZVORB100::tGUID tConfigurationStore::findDevice(std::u16string_view name, tStatus2& status) const {
    const std::lock_guard guard(lock);
    const auto* known = ::findDevice(devices, name, status);
    return known ? known->guid : tGUID();
}

std::u16string tConfigurationStore::getDeviceName(const tGUID& device, tStatus2& status) const {
    const std::lock_guard guard(lock);
    const auto* known = ::find(devices, device, status);
    return known ? known->name : std::u16string();
}

std::string tConfigurationStore::getTopographyClass(const tGUID& device, tStatus2& status) const {
    const std::lock_guard guard(lock);
    const auto* known = ::find(devices, device, status);
    return known ? known->topographyClass : std::string();
}

u32 tConfigurationStore::getNumber(const tGUID& device, u32 property, tStatus2& status) const {
    const std::lock_guard guard(lock);
    const auto* known = ::find(devices, device, status);
    if (!known) return 0;
    if (property == tDeviceProperty::kProductNumber) return known->productNumber;
    if (const auto number = known->numbers.find(property); number != known->numbers.end()) return number->second;
    raise(status, kUnknownDevice);
    return 0;
}

nZVORB100::tGUID IwqsObjectEZPtr::getDeviceGUID(tStatus2& status) const {
    if (!store && status.isNotFatal()) raise(status, kNullPointer);
    return guid;
}

u32 IwqsObjectEZPtr::getU32Property(u32 property, tStatus2& status) const {
    if (status.isFatal()) return 0;
    if (store) return store->getNumber(guid, property, status);
    raise(status, kNullPointer);
    return 0;
}

std::vector<u8> IwqsObjectEZPtr::getProperty(const nZVORB100::tGUID& capability, u32 property, tStatus2& status) const {
    if (status.isFatal()) return {};
    if (store) return store->getProperty(guid, capability, property, status);
    raise(status, kNullPointer);
    return {};
}

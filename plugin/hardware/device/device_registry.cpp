#include "plugin/hardware/device/device_registry.h"

#include <map>

namespace nZVQLP100 {
namespace {

struct tEntry {
    std::unique_ptr<tTessalySeriesDevice> device;
    u32 users = 0;
};

// Locked while a board is built or taken down, too: its window is never mapped twice.
struct tRegistry {
    std::mutex lock;
    std::map<u32, tEntry> devices;
} registry;

}

tDeviceShare acquireDevice(u32 deviceID, const nZVORB100::tGUID& guid, tStatus2& status) {
    if (status.isFatal()) return nullptr;
    const std::lock_guard guard(registry.lock);
    auto found = registry.devices.find(deviceID);
    if (found == registry.devices.end()) {
        auto device = tTessalySeriesDevice::create(deviceID, guid, status);
        if (!device) return nullptr;
        found = registry.devices.emplace(deviceID, tEntry{std::move(device)}).first;
    }
    ++found->second.users;
    return tDeviceShare(found->second.device.get(), {deviceID});
}

void tDeviceRelease::operator()(tTessalySeriesDevice*) const {
    const std::lock_guard guard(registry.lock);
    const auto found = registry.devices.find(deviceID);
    if (--found->second.users == 0) registry.devices.erase(found);
}

}

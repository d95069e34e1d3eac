#include "plugin/calibration/procedure/device_link.h"

#include "framework/devices/configuration_store.h"
#include "framework/runtime/driver_broker.h"

namespace nZVCALPR4QLR100 {

void tDeviceLink::connect(const tDriverProxy& device, tStatus2& status) {
    guarded(status, [&] {
        provider = nullptr;
        proxy = device;
        client = tDriverBroker::createDriverClient(*proxy, status);
        provider = query<nZVCAL110::iCalibrationInfoProvider>(nZVCAL110::kInfoProviderClass, status);
    });
}

bool tDeviceLink::check(tStatus2& status) const {
    if (!provider) raise(status, kNullPointer);
    return status.isNotFatal();
}

std::u16string makePhysicalChannelName(const tDriverProxy& device, std::u16string_view channel, tStatus2& status) {
    const auto* store = tConfigurationStore::find(device.getHostName(), status);
    return store ? (store->getDeviceName(device.getDeviceGUID(), status) + u'/').append(channel) : std::u16string();
}

}

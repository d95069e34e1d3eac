#pragma once
// The serial number of a device, which the configuration store keeps among the device's numbers.

#include "framework/devices/configuration_store.h"

constexpr u32 kSerialNumberProperty = 0x632;

// Raises kUnknownDevice and returns 0 for an unknown device, and for one without a serial number.
inline u32 getSerialNumber(std::string_view hostName, const nZVORB100::tGUID& device, tStatus2& status) {
    const tConfigurationStore* const store = tConfigurationStore::find(hostName, status);
    return store ? store->getNumber(device, kSerialNumberProperty, status) : 0;
}

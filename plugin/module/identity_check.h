#pragma once
// Whether a board is the product that it says it is.

#include "framework/runtime/driver_proxy.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLR100 {

// Raises kIdentityMismatch when the EEPROM names another product and was not written by the maker. The board is held
// meanwhile.
void checkDeviceIdentity(const tDriverProxy& device, const tDeviceDescriptor& board, tStatus2& status);

}

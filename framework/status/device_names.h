#pragma once
// Reports name a device by its GUID, and users know it as "Dev1". A name stays known when the store of its host is
// gone, since a status may be described later.

#include "framework/broker/guid.h"

#include <string>

namespace nZVMDBG100 {

void noteDeviceName(const nZVORB100::tGUID& device, std::u16string_view name);
// The GUID is given as the text that stands in a report, which comes back when the device has no name.
std::u16string getDeviceName(const std::u16string& guid);

}

#pragma once
// The coefficient files of onboard processing, which all digitizers of a process share.

#include "framework/devices/configuration_store.h"
#include "plugin/support/attribute_indexed_file.h"

namespace nZVHSDE4QLR100 {

// The text property that names a device's file of filter coefficients.
constexpr u32 kCoefficientFileProperty = 0xB8C00108;

// Reads kCoefficientFileProperty. Raises kNullPointer without an object, kUnknownDevice when the device does not have
// it.
std::u16string readDeviceStringProperty(const IwqsObjectEZPtr& device, tStatus2& status);

// Opens each path once and keeps it open; any thread may read. Null after a failure, and the next call tries again.
std::shared_ptr<nZVQLR100::nZVAIF100::iOpenedFile> openSharedCoefficientFile(const std::string& path, tStatus2& status);
// An open file depends on the code of its format, so it must be closed before that code is unloaded. A user that still
// holds a file keeps it until it releases it.
void closeSharedCoefficientFiles();

}

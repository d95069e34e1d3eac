#include "plugin/calibration/service/named_device.h"

#include "framework/devices/hardware_configuration.h"
#include "plugin/support/text_conversion.h"

namespace nZVQLR100 {

tNamedDevice findNamedDevice(const char* name, tStatus2& status) {
    if (!name) raise(status, kNullPointer);
    if (status.isFatal()) return {};
    const std::u16string wideName = convertToWideString(name, status);
    const tMHWConfiguration configuration({}, status);
    const auto& devices = configuration.getDeviceConfiguration();
    const nZVORB100::tGUID guid = devices.getDeviceGuidByDeviceIdentifier(wideName, status);
    return {guid, devices.getProductNumber(guid, status)};
}

}

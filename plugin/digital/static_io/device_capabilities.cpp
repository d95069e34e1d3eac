/*
 * Looks up the board's row once, after the base class has initialized, and answers later questions
 * about the board from it.
 */
#include "plugin/digital/static_io/device_capabilities.h"

namespace nZVQLX100 {

void tQIODigDeviceCapabilities::initialize(std::string_view hostName, const IwqsObjectEZPtr& device, tStatus2& status) {
    tDigDeviceCapabilities::initialize(hostName, device, status);
    if (status.isNotFatal())
        record = _findDeviceRecord(device.getU32Property(tDeviceProperty::kProductNumber, status), status);
}

const tDeviceDescriptor* tQIODigDeviceCapabilities::getDeviceRecord(tStatus2& status) const {
    if (!record) raise(status, kNullPointer);
    // A status that was fatal on entry also gives null, even when the row is known.
    return status.isFatal() ? nullptr : record;
}

std::string tQIODigDeviceCapabilities::getSubdeviceSupervisorName(u32 port, tStatus2& status) const {
    return getDeviceRecord(status) ? std::string(record->digital->ports[port].supervisorClass) : std::string();
}

}

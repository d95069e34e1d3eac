#include "framework/digital/base_device_capabilities.h"

#include "framework/runtime/driver_broker.h"
#include "framework/status/guard.h"

namespace nZVSDDX000 {

void tBaseDeviceCapabilities::initialize(nZVMEL200::iTaskFacade& task, const IwqsObjectEZPtr& device,
                                         tStatus2& status) {
    guarded(status, [&] {
        if (const auto* manager = castTo<iPrimitiveSettingsManager>(&task, status)) hostName = manager->getHostName();
        initialize(hostName, device, status);
        isSimulated = device.getU32Property(tDeviceProperty::kIsWithoutHardware, status) != 0;
    });
}

std::vector<const tLineCaps*> tBaseDeviceCapabilities::expandPhysicalChannel(std::u16string_view channel,
                                                                             tStatus2& status) {
    return guarded(status, [&] { return expand(channel, status); });
}

void tBaseDeviceCapabilities::getDeviceAttribute(u32 attributeID, const tCaseInsensitiveBasicString& qualifier,
                                                 iValue& value, tStatus2& status) {
    guarded(status, [&] {
        const auto client = tDriverBroker::createDriverClient(tDriverProxy(getGUID(), hostName), status);
        if (!client) return;
        const auto attributes =
            nZVMRL120::queryInterface<nZVDCL100::iDeviceAttributes>(*client, "nZVDCL100::iDeviceAttributes", status);
        if (attributes) attributes->getAttribute(attributeID, qualifier, value, status);
    });
}

}

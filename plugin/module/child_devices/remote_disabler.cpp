#include "plugin/module/child_devices/remote_disabler.h"

#include "framework/broker/instance.h"
#include "framework/platform/host_name.h"
#include "plugin/hardware/runtime/scoped_runtime.h"
#include "plugin/settings/service.h"

namespace nZVQLR100 {

void tRemoteChildDeviceDisabler::send(u32 request, tStatus2& status) {
    tRemoteChildDeviceDisablerSettings settings;
    settings.device = device.getDeviceGUID();
    callRemoteSupervisor(device.getHostName(), settings, "nZVQLR100::tRemoteChildDeviceDisablerSupervisor", status,
                         [&](tScopedRuntime& runtime, u32 id) { runtime.send(id, request, status); });
}

void tRemoteChildDeviceDisablerSupervisor::setSettings(const iPrimitiveSettings& settings, tStatus2& status) {
    if (const auto* own = castTo<tRemoteChildDeviceDisablerSettings>(&settings, status)) device = own->device;
}

void tRemoteChildDeviceDisablerSupervisor::reserve(tStatus2& status) {
    if (status.isNotFatal()) disabler.emplace(tDriverProxy(device));
}

void tRemoteChildDeviceDisablerSupervisor::control(u32 request, tFixedSizeControlParameterBlock*,
                                                   tFixedSizeControlParameterBlock*, tStatus2& status) {
    guarded(status, [&] {
        if (!disabler) return raise(status, kNullPointer);
        if (request == tRemoteChildDeviceDisabler::kDisable) return disabler->disableChildDevices(status);
        if (request == tRemoteChildDeviceDisabler::kEnable) return disabler->enableChildDevices(status);
        raise(status, kInternal);
    });
}

std::unique_ptr<iChildDeviceDisabler> createChildDeviceDisabler(const tDriverProxy& device) {
    if (isLocalHost(device.getHostName())) return std::make_unique<tChildDeviceDisabler>(device);
    return std::make_unique<tRemoteChildDeviceDisabler>(device);
}

}

REGISTER_CLASS(nZVQLR100, tRemoteChildDeviceDisablerSupervisor);

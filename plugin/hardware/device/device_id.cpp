#include "plugin/hardware/device/device_id.h"

#include "framework/devices/driver_requests.h"
#include "framework/runtime/driver_proxy.h"

namespace nZVQLP100 {

u32 getDeviceID(const nZVORB100::tGUID& device, tStatus2& status) {
    constexpr u32 kNone = 0xFFFFFFFF;
    const u32 id = tDriverProxy(device).query(nDriverRequest::kGetDeviceID, status);
    if (status.isNotFatal() && id == kNone) raise(status, kNoDevice);
    return id;
}

}

#include "framework/runtime/driver_proxy.h"

namespace nZVMRL120 {

void tDriverProxy::control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                           tStatus2& status) const {
    if (auto* kernel = nZVMRL100::findKernel(hostName, status))
        kernel->controlDriver(deviceGUID, request, in, out, status);
}

u32 tDriverProxy::query(u32 request, tStatus2& status) const {
    tFixedSizeControlParameterBlock answer(4);
    control(request, nullptr, &answer, status);
    return answer.readU32(status);
}

}

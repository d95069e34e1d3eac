#pragma once
// Reaches the stream of a primitive from another environment: from a process into the kernel side, or to another host.
// A dispatcher stands beside the primitive under a name; a proxy finds it by that name and offers the stream as its
// own.

#include "framework/runtime/settings.h"

namespace nZVMSRL100 {

struct tStreamProxyFields {
    std::string dispatcherName;
    u32 servedPrimitiveID = kNoPrimitive; // for the dispatcher

    template <class List> void external(List& list) { list(dispatcherName, servedPrimitiveID); }
};

struct tNetworkProxyFields : tStreamProxyFields {
    std::string hostName; // of the dispatcher
    u32 sampleBytes = 0;

    template <class List> void external(List& list) {
        tStreamProxyFields::external(list);
        list(hostName, sampleBytes);
    }
};

class tNetworkProxyPrimitiveSettings final : public tSettings<tNetworkProxyPrimitiveSettings, tNetworkProxyFields> {};

// Both supervisors take both kinds of settings. Reserving a dispatcher under a name that is in use raises kWrongState.
// Asking a proxy for its stream raises kUndefined if no dispatcher has the name.
inline constexpr std::string_view kStreamDispatcherClass = "nZVMSRL100::tStreamDispatcherSupervisor",
                                  kInputStreamProxyClass = "nZVMSRL100::tInputStreamProxySupervisor",
                                  kOutputStreamProxyClass = "nZVMSRL100::tOutputStreamProxySupervisor";

}

namespace nZVLMSRL100 {

class tUserKernelProxyPrimitiveSettings final
    : public tSettings<tUserKernelProxyPrimitiveSettings, nZVMSRL100::tStreamProxyFields> {};

}

DECLARE_IDENTITY(nZVMSRL100::tNetworkProxyPrimitiveSettings);
DECLARE_IDENTITY(nZVLMSRL100::tUserKernelProxyPrimitiveSettings);

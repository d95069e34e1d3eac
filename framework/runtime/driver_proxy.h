#pragma once
// A device as the user's process sees it: who it is, where it is, and the path to its driver. A copy is a proxy of its
// own.

#include "framework/runtime/kernel.h"

namespace nZVMRL120 {

using nZVMRL100::tFixedSizeControlParameterBlock;

class tDriverProxy {
  public:
    explicit tDriverProxy(const nZVORB100::tGUID& device, std::string host = {})
        : deviceGUID(device), hostName(std::move(host)) {}

    void control(u32 request, tFixedSizeControlParameterBlock* in, tFixedSizeControlParameterBlock* out,
                 tStatus2& status) const;
    // Sends a request without parameters and returns the number that answers it; 0 on an error.
    u32 query(u32 request, tStatus2& status) const;

    const nZVORB100::tGUID& getDeviceGUID() const { return deviceGUID; }
    const std::string& getHostName() const { return hostName; }

  private:
    nZVORB100::tGUID deviceGUID;
    std::string hostName;
};

}

using nZVMRL120::tDriverProxy;

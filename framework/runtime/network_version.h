#pragma once
// What a network server asks a driver for before it lets another machine work with it.

#include "framework/broker/object.h"
#include "framework/platform/version.h"
#include "framework/status/status.h"

namespace nZVWQRPCServer100 {

class iNetworkVersion : public nZVORB100::tInterface<iNetworkVersion, nZVORB100::tObject> {
  public:
    virtual tSSVersion getCurrentVersion(tStatus2& status) const = 0;
    virtual tSSVersion getOldestCompatibleVersion(tStatus2& status) const = 0;
    virtual std::string getProductFamily(tStatus2& status) const = 0;
};

}

DECLARE_IDENTITY(nZVWQRPCServer100::iNetworkVersion);

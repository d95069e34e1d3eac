#pragma once
// Tells the network server which version of the plug-in this is: over the network only equal versions work together.

#include "framework/broker/registered.h"
#include "framework/runtime/network_version.h"
#include "plugin/module/version.h"

namespace nZVQLR100 {

class tNetworkVersion final : public tRegistered<tNetworkVersion, nZVWQRPCServer100::iNetworkVersion> {
  public:
    tSSVersion getCurrentVersion(tStatus2& status) const override { return answer(kCurrentVersion, status); }
    tSSVersion getOldestCompatibleVersion(tStatus2& status) const override { return answer(kCurrentVersion, status); }
    std::string getProductFamily(tStatus2& status) const override { return answer("Quilar", status); }

  private:
    template <class T> static T answer(T value, const tStatus2& status) { return status.isFatal() ? T() : value; }
};

}

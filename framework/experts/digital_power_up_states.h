#pragma once
// Who sets the states that digital lines take when the power comes on.

#include "framework/broker/object.h"
#include "framework/status/status.h"

#include <string>

namespace nZVMEL200 {

class iDigitalPowerupStatesAccessor : public nZVORB100::tInterface<iDigitalPowerupStatesAccessor, nZVORB100::tObject> {
  public:
    // The class of the expert; empty when the device has none.
    virtual std::string getPowerupStatesExpertClassName(tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMEL200::iDigitalPowerupStatesAccessor);

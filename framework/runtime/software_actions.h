#pragma once
// What happens to all channels of an output stream at once.

#include "framework/broker/object.h"
#include "framework/status/status.h"

namespace nZVMRL110 {

// A supervisor takes part in the actions that it registers for, and raises others.
class iSoftwareActionStreamWritable : public nZVORB100::tInterface<iSoftwareActionStreamWritable, nZVORB100::tObject> {
  public:
    static constexpr u32 kIsDone = 0; // everything was put out

    virtual void raiseSoftwareAction(u32 action, tStatus2& status) = 0;
    virtual void registerForSoftwareAction(u32 action, tStatus2& status) = 0;
    virtual void unregisterFromSoftwareAction(u32 action, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMRL110::iSoftwareActionStreamWritable);

#pragma once
// An expert's handle on its task: whether attributes may change now, and the runtime primitives of the task.

#include "framework/broker/object.h"
#include "framework/status/status.h"

namespace nZVMRL100 {
class iPrimitiveSettings;
class tEnvironmentID;
}

namespace nZVMEL200 {

constexpr u32 kNoPrimitive = 0xFFFFFFFF;

class iTaskFacade : public nZVORB100::tInterface<iTaskFacade, nZVORB100::tObject> {
  public:
    // Whether attributes have to stay as they are, because the task runs.
    virtual bool isLocked(tStatus2& status) = 0;

    // The ID of a new runtime primitive; kNoPrimitive on an error.
    virtual u32 allocateRuntimePrimitiveID(tStatus2& status) = 0;
    virtual void releaseRuntimePrimitiveID(u32 primitive, tStatus2& status) = 0;
    // From its reservation on, the primitive of that name runs in the environment with the settings, which carry its
    // ID. The settings are read during the call alone.
    virtual void reservePrimitive(const nZVMRL100::iPrimitiveSettings& settings, std::string_view primitiveName,
                                  const nZVMRL100::tEnvironmentID& environment, tStatus2& status) = 0;
    virtual void unreservePrimitive(u32 primitive, const nZVMRL100::tEnvironmentID& environment, tStatus2& status) = 0;
    virtual void updatePrimitiveSettings(const nZVMRL100::iPrimitiveSettings& settings,
                                         const nZVMRL100::tEnvironmentID& environment, u32 flags, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMEL200::iTaskFacade);

#pragma once
// An expert's handle on its task: whether attributes may change now, and the runtime primitives of the task.

#include "framework/runtime/control_operation.h"
#include "framework/runtime/environment_id.h"
#include "framework/runtime/primitive_settings.h"

namespace nZVMRL100 {
class tFixedSizeControlParameterBlock;
}

namespace nZVMEL200 {

class iAttribute;

class iTaskFacade : public nZVORB100::tInterface<iTaskFacade, nZVORB100::tObject> {
  public:
    // Whether attributes have to stay as they are, because the task runs.
    virtual bool isLocked(tStatus2& status) = 0;
    // Whether even the attributes that can be changed on a running device have to stay as they are.
    virtual bool isSealed(tStatus2&) { return false; }

    // Whether the device has the settings of the last compile, and takes requests.
    virtual bool isCommitted() const { return false; }

    // The user has changed the attribute. The task does not hear of a value that was refused.
    virtual void afterUserChange(const iAttribute&, tStatus2&) {}

    // The ID of a new runtime primitive; kNoPrimitive on an error.
    virtual u32 allocateRuntimePrimitiveID(tStatus2& status) = 0;
    virtual void releaseRuntimePrimitiveID(u32 primitive, tStatus2& status) = 0;
    // From its reservation on, the primitive is driven by a supervisor of that class in the environment. The settings
    // carry the primitive's ID and are read during the call alone.
    virtual void reservePrimitive(const iPrimitiveSettings& settings, std::string_view supervisorClass,
                                  const tEnvironmentID& environment, tStatus2& status) = 0;
    virtual void unreservePrimitive(u32 primitive, const tEnvironmentID& environment, tStatus2& status) = 0;
    virtual void updatePrimitiveSettings(const iPrimitiveSettings& settings, const tEnvironmentID& environment,
                                         u32 flags, tStatus2& status) = 0;

    // Sends a request to a primitive that is reserved; a missing block is null. Gives whether it was
    // delivered: a task that is not committed has no primitives to ask.
    virtual bool control(const tControlOperation& request, nZVMRL100::tFixedSizeControlParameterBlock* in,
                         nZVMRL100::tFixedSizeControlParameterBlock* out, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMEL200::iTaskFacade);

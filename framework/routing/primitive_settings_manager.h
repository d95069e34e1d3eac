#pragma once
// A task as the routing library sees it: the host on which it runs, and its runtime primitives. It is an interface of
// the task facade, reached by a cast.

#include "framework/attributes/task_facade.h"

namespace nZVMRU220 {

class iPrimitiveSettingsManager : public nZVORB100::tInterface<iPrimitiveSettingsManager, nZVMEL200::iTaskFacade> {
  public:
    // Empty for a task on this machine.
    virtual const std::string& getHostName() const = 0;
    bool hasHostName() const { return !getHostName().empty(); }

    // The key of a new software trigger, unique within the task; 0 on an error.
    virtual u32 allocateSoftwareTriggerKey(tStatus2& status) = 0;
    // Records the request that sends the trigger of a key. A number that is not a key is ignored.
    virtual void setSoftwareTrigger(u32 key, const tControlOperation& request, tStatus2& status) = 0;
    virtual void releaseSoftwareTrigger(u32 key) = 0;
};

}

DECLARE_IDENTITY(nZVMRU220::iPrimitiveSettingsManager);

using nZVMRU220::iPrimitiveSettingsManager;

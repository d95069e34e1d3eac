#pragma once
// The framework's side of a task: keeps the primitives that its experts have committed, and carries what has changed to
// the runtime.

#include "framework/routing/primitive_settings_manager.h"
#include "framework/runtime/runtime.h"

#include <map>
#include <optional>

namespace nZVMEL200 {

class tTask : public nZVORB100::tInterface<tTask, iPrimitiveSettingsManager> {
  public:
    struct tPrimitive {
        u32 id;
        std::string supervisorClass;
        tEnvironmentID environment;
        std::optional<nZVMRL100::tSettingsForm> settings; // none while it is not reserved
    };

    // An empty name is this machine.
    explicit tTask(std::string host = {}) : hostName(std::move(host)) {}
    const std::string& getHostName() const override { return hostName; }

    // Attributes that do not reach the running device stay as they are until the task is unlocked.
    void lock(bool newState) { locked = newState; }
    bool isLocked(tStatus2&) override { return locked; }
    bool isCommitted() const override { return locked || runtime; }

    u32 allocateSoftwareTriggerKey(tStatus2& status) override { return status.isFatal() ? 0 : ++lastTriggerKey; }
    void setSoftwareTrigger(u32 key, const tControlOperation& request, tStatus2& status) override;
    void releaseSoftwareTrigger(u32 key) override { softwareTriggers.erase(key); }
    // The requests that send the software triggers, by their keys.
    const std::map<u32, tControlOperation>& getSoftwareTriggers() const { return softwareTriggers; }

    u32 allocateRuntimePrimitiveID(tStatus2& status) override;
    void releaseRuntimePrimitiveID(u32 primitive, tStatus2& status) override;
    void reservePrimitive(const iPrimitiveSettings& settings, std::string_view supervisorClass,
                          const tEnvironmentID& environment, tStatus2& status) override;
    void unreservePrimitive(u32 primitive, const tEnvironmentID& environment, tStatus2& status) override;
    // This also reserves a primitive whose reservation has failed before.
    void updatePrimitiveSettings(const iPrimitiveSettings& settings, const tEnvironmentID& environment, u32 flags,
                                 tStatus2& status) override;

    // If no runtime has the primitive, nothing is sent. A change is then reported as accepted, since it takes effect
    // with the next commit.
    bool control(const tControlOperation& request, tFixedSizeControlParameterBlock* in,
                 tFixedSizeControlParameterBlock* out, tStatus2& status) override;

    // The primitives are in the order in which they were reserved.
    const std::vector<tPrimitive>& getPrimitives() const { return primitives; }
    // The primitive as it was last committed; null when it is not reserved.
    const tPrimitive* findPrimitive(u32 id) const;
    // Applies to the runtime what the experts have asked for since the last call; a different runtime than before gets
    // all reserved primitives. The experts' requests go to this runtime from now on.
    void apply(tRuntime& target, tStatus2& status);
    // This must be called before the runtime is destroyed.
    void leaveRuntime();

  private:
    tPrimitive* find(u32 id);
    tRuntimeSpecificationChangeList& getChanges();

    const std::string hostName;
    bool locked = false;
    u32 lastTriggerKey = 0;
    std::map<u32, tControlOperation> softwareTriggers;
    std::vector<tPrimitive> primitives;      // in the order in which they were reserved
    tRuntimeSpecificationChangeList changes; // not yet applied to the runtime
    tRuntime* runtime = nullptr;
};

}

using nZVMEL200::tTask;

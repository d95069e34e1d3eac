#pragma once
// Carries one settings object to the runtime. An expert fills the settings and commits them, as often as it likes:
//
//   tSettingsManager<tAI_ADCSettings> adc;                                            // a member
//   adc.initialize(task, {tEnvironmentID::kKernel}, "nZVQLR100::tAI_ADCSupervisor", status);
//   adc.settings.gain = ...;
//   adc.commit(status);

#include "framework/attributes/task_facade.h"

namespace nZVMEL200 {

template <class Settings> class tSettingsManager {
  public:
    Settings settings;

    tSettingsManager() = default;
    tSettingsManager(const tSettingsManager&) = delete;
    tSettingsManager& operator=(const tSettingsManager&) = delete;
    // Releasing the ID ends the reservation, too.
    ~tSettingsManager() {
        tStatus2 dropped;
        if (primitiveID != kNoPrimitive) task->releaseRuntimePrimitiveID(primitiveID, dropped);
    }

    // Called once, before the first commit.
    void initialize(iTaskFacade& owner, tEnvironmentID where, std::string supervisor, tStatus2& status) {
        if (status.isFatal()) return;
        task = &owner;
        environment = std::move(where);
        supervisorClass = std::move(supervisor);
        primitiveID = task->allocateRuntimePrimitiveID(status);
        settings.setRuntimePrimitiveID(primitiveID, status);
    }

    // Only the settings' supervisor interprets the update flags. A commit whose reservation fails still counts: the
    // next commit is an update, with which the task reserves the primitive after all.
    void commit(u32 updateFlags, tStatus2& status) {
        if (status.isFatal()) return;
        if (committed) return task->updatePrimitiveSettings(settings, environment, updateFlags, status);
        task->reservePrimitive(settings, supervisorClass, environment, status);
        committed = true; // not after an exception, with which the task may not have noted the primitive
    }
    void commit(tStatus2& status) { commit(0, status); }

    void uncommit(tStatus2& status) {
        if (status.isFatal() || !committed) return;
        committed = false;
        task->unreservePrimitive(primitiveID, environment, status);
    }

    bool isCommitted() const { return committed; }
    // Control operations and other settings name the primitive by this ID. It is kNoPrimitive before `initialize`.
    u32 getPrimitiveID() const { return primitiveID; }

  private:
    iTaskFacade* task = nullptr;
    tEnvironmentID environment;
    std::string supervisorClass;
    u32 primitiveID = kNoPrimitive;
    bool committed = false;
};

}

using nZVMEL200::tSettingsManager;

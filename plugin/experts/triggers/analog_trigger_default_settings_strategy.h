#pragma once
// Hands the settings of the analog trigger's comparator to the runtime.

#include "framework/experts/settings_manager.h"
#include "plugin/experts/routes/route_expert.h"
#include "plugin/settings/analog_trigger.h"

namespace nZVQLX100 {

class tAnalogTriggerDefaultSettingsStrategy {
  public:
    void initialize(nZVMEL200::iTaskFacade& task, const nZVORB100::tGUID& device, tStatus2& status);

    nZVQLR100::tAnalogTriggerFields& getSettings() { return manager.settings.fields(); }
    void commit(tStatus2& status) { manager.commit(status); }
    void release(tStatus2& status) { manager.uncommit(status); }

    // Adds nothing while the comparator is not used. The kinds are those of tControlOperation.
    void addControlOperation(u32 kind, tControlOperationAdder& operations, tStatus2& status);

  private:
    nZVMEL200::tSettingsManager<nZVQLR100::tAnalogTriggerSettings> manager;
};

}

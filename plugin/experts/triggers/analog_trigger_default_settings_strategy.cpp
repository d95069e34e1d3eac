#include "plugin/experts/triggers/analog_trigger_default_settings_strategy.h"

#include "plugin/boards/analog_trigger.h"
#include "plugin/support/primitive_names.h"

namespace nZVQLX100 {

void tAnalogTriggerDefaultSettingsStrategy::initialize(nZVMEL200::iTaskFacade& task, const nZVORB100::tGUID& device,
                                                       tStatus2& status) {
    manager.initialize(task, {tEnvironmentID::kKernel}, std::string(nBoards::kAnalogTriggerSupervisorClass), status);
    getSettings().identifier = {device, std::string(nPrimitives::kAnalogTrigger), 0};
}

void tAnalogTriggerDefaultSettingsStrategy::addControlOperation(u32 kind, tControlOperationAdder& operations,
                                                                tStatus2& status) {
    if (manager.isCommitted()) operations.add({manager.getPrimitiveID(), kind}, status);
}

}

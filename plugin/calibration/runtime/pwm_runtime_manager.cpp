#include "plugin/calibration/runtime/pwm_runtime_manager.h"

#include "framework/status/always.h"
#include "plugin/boards/calibration.h"
#include "plugin/settings/analog_trigger.h"
#include "plugin/support/primitive_names.h"

namespace nZVQLR100 {

tCalPWMRuntimeManager::~tCalPWMRuntimeManager() {
    tStatus2 dropped;
    destroyRuntime(dropped);
}

void tCalPWMRuntimeManager::createRuntime(tStatus2& status) {
    destroyRuntime(status);
    if (status.isFatal()) return;
    guarded(status, [&] {
        runtime.emplace(device.getHostName(), status);
        tCalPWMSettings settings;
        settings.identifier = tGeneralIdentifier(device.getDeviceGUID(), std::string(nPrimitives::kCalibrationPWM), 0);
        primitiveID = runtime->add(settings, nBoards::kPWMSupervisorClass, tEnvironmentID::kKernel, status);
        runtime->commit(status);
    });
    if (status.isFatal()) runtime.reset();
}

void tCalPWMRuntimeManager::destroyRuntime(tStatus2& status) {
    if (status.isFatal() || !runtime) return;
    always(status, [&](tStatus2& own) { writeControl(0, own); });
    runtime->close(status);
    runtime.reset();
}

void tCalPWMRuntimeManager::writeControl(u32 word, tStatus2& status) {
    if (!runtime) return raise(status, kNullPointer);
    auto block = tFixedSizeControlParameterBlock::fromFields(word);
    runtime->control(primitiveID, tCalPWMFields::kWriteControl, &block, nullptr, status);
}

}

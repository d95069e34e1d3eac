#include "plugin/digitizer/calibration/attribute_handler.h"

#include "framework/experts/timing_expert.h"
#include "framework/status/catalogue/digitizer_calibration.h"
#include "framework/tasks/measurement_task.h"

namespace nZVHSDC4QLR100 {

void tAttrHandler::bind(tMeasurementTask* wanted, tStatus2& status) {
    if (!wanted) raise(status, kNoCalibrationTask);
    if (status.isFatal()) return;
    unbind();
    timingExpert = wanted->queryExpert<nZVMEL200::iTimingExpert>(status);
    deviceExpertAccessor = wanted->queryExpert<iDeviceExpert>(status);
    if (!timingExpert || !deviceExpertAccessor) raise(status, kWrongInterface);
    if (status.isNotFatal()) task = wanted;
}

void tAttrHandler::update(tStatus2& status) const {
    if (task) task->verify(status);
}

nZVMEL200::iAttribute* tAttrHandler::findAny(const tPlace& place, u32 id, tStatus2& status) const {
    if (!task) raise(status, kAttributeHandlerNotBound);
    if (status.isFatal()) return nullptr;
    switch (place.scope) {
    case tScope::channel: return task->getAttribute(id, place.channel, status);
    case tScope::timing: return timingExpert->getAttribute(id, status);
    case tScope::device: return deviceExpertAccessor->queryDeviceAttributePtr(id, status);
    }
    raise(status, kUnknownCalibrationScope);
    return nullptr;
}

void tAttrHandler::apply(std::span<const tAttributeSetting> table, std::u16string_view channel,
                         tStatus2& status) const {
    for (const tAttributeSetting& row : table)
        std::visit(
            [&]<class Held>(Held value) {
                using T = std::conditional_t<std::is_arithmetic_v<Held>, Held, tText>;
                if (row.isReset)
                    reset({row.scope, channel}, tAttributeID<T>{row.id}, status);
                else
                    set({row.scope, channel}, tAttributeID<T>{row.id}, T(value), status);
            },
            row.value);
}

}

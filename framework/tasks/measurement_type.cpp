#include "framework/tasks/measurement_type.h"

#include "framework/attributes/attribute.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"

namespace nZVMEL200 {

void checkGivesVolts(iChannelExpert& channel, tStatus2& status) {
    using enum tUsageTypeAI;
    const auto find = [&](u32 id) { return castTo<tAttribute<i32>>(channel.queryChannelAttributePtr(id, status)); };
    const auto* const type = find(kMeasurementType);
    if (!type || type->getState() != tAttributeState::byUser) return;
    const auto* const sensor = find(kBuiltInSensor);
    const auto isPossible = [&](tUsageTypeAI usage) {
        switch (usage) {
        case voltage:
        case thermocoupleVoltage: return true;
        case builtInTemperatureSensor: // whose volts are the reading
            if (sensor && tBuiltInSensor(sensor->getRequestedValue()) != tBuiltInSensor::none) return true;
            [[fallthrough]];
        default: return i32(usage) == type->getDefaultValue();
        }
    };
    const auto wanted = tUsageTypeAI(type->getRequestedValue());
    if (isPossible(wanted)) return;
    tReport report = about(kMeasurementType).refused(wanted);
    for (const tUsageTypeAI usage : {voltage, thermocoupleVoltage, builtInTemperatureSensor}) {
        i32 number = i32(usage);
        if (isPossible(usage) && (!type->getRange() || coerce(*type->getRange(), number)))
            report.add(tReportKey::allowedValues, usage);
    }
    raise(status, kValueNotAllowed, report);
}

}

#include "plugin/digitizer/experts/temperature_channel_expert.h"

#include "framework/status/catalogue/digitizer_experts.h"

REGISTER_CLASS(nZVHSDE4QLR100, tTemperatureSensorChannelExpert);

namespace nZVHSDE4QLR100 {

void tTemperatureSensorChannelExpert::initialize(nZVMEL200::iTaskFacade& task, std::u16string_view channelName,
                                                 tStatus2& status) {
    guarded(status, [&] {
        name = channelName;
        for (auto* attribute : getAttributes()) attribute->setOwner(&task);
        sensorType.setDefaultValue(tBuiltInSensor::thermistor, status);
        channelType.setDefaultValue(tChannelType::analogInput, status);
        measurementType.setDefaultValue(tUsageTypeAI::builtInTemperatureSensor, status);
        physicalChannel.setDefaultValue({}, status);
        maximum.setDefaultValue(0.0, status);
        minimum.setDefaultValue(0.0, status);
        isInitialized = true;
    });
}

iAttribute* tTemperatureSensorChannelExpert::queryChannelAttributePtr(u32 id, tStatus2& status) {
    if (!isInitialized) raise(status, kChannelNotInitialized);
    return status.isFatal() ? nullptr : findByID(getAttributes(), id);
}

}

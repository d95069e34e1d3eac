#pragma once
// The expert of the channel "TemperatureSensor".

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/sensors.h"
#include "plugin/digitizer/experts/plain_experts.h"

namespace nZVHSDE4QLR100 {

class tTemperatureSensorChannelExpert final
    : public tRegisteredDerived<tTemperatureSensorChannelExpert, tLinearChannelExpert> {
  public:
    void initialize(nZVMEL200::iTaskFacade& task, std::u16string_view channelName, tStatus2& status);

    using tLinearChannelExpert::queryChannelAttributePtr;
    // Raises kChannelNotInitialized until it is initialized.
    iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override;

  private:
    std::array<nZVMEL200::tAttributeBase*, 6> getAttributes() {
        return {&sensorType, &channelType, &measurementType, &physicalChannel, &maximum, &minimum};
    }

    bool isInitialized = false;
    tAttributeEnum<tBuiltInSensor> sensorType{kBuiltInSensor};
    tAttributeEnum<tChannelType> channelType{kChannelType};
    tAttributeEnum<tUsageTypeAI> measurementType{kMeasurementType};
    tAttribute<tText> physicalChannel{kPhysicalChannel};
    tAttribute<double> maximum{kMaximum}, minimum{kMinimum};
};

}

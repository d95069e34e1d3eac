#pragma once
// A channel on an accessory with a cold-junction sensor: which channel measures the sensor, and what kind it is.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/accessories.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/provider.h"
#include "framework/broker/registered.h"
#include "framework/expressions/input_expression.h"
#include "plugin/accessories/accessory_channel_expert.h"
#include "plugin/accessories/accessory_table.h"

namespace nZVQLX100 {

class tCJCAccessoryChannelExpert final
    : public tRegisteredDerived<tCJCAccessoryChannelExpert, tAccessoryChannelExpert, nZVMSEL200::iInputProviderExpert,
                                nZVMEL200::iAttributeProvider> {
  public:
    tCJCAccessoryChannelExpert() = default;
    // Without an entry that names a range initializer, the attributes keep their defaults.
    tCJCAccessoryChannelExpert(nZVMEL200::iTaskFacade& owner, iChannelExpert& parentExpert, std::u16string_view name,
                               const tCJCChannelEntry* channelEntry, std::u16string cjcChannelName, tStatus2& status);

    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override;
    using tAccessoryChannelExpert::queryChannelAttributePtr;
    // This expert's own attributes are exported before those of its parent.
    void exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;
    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;

    // Both give kWrongInterface when no parent provides input.
    void compile(tStatus2& status) override;
    const iInputExpression* getInputExpression(bool& changed, tStatus2& status) override;

    // Finds only this expert's own attributes, not those of its parent.
    nZVMEL200::iAttribute* getAttribute(u32 id, tStatus2& status) override;
    nZVMEL200::iAttribute* getAttribute(u32, std::u16string_view, tStatus2&) override { return nullptr; }

  private:
    std::array<nZVMEL200::tAttributeBase*, 7> listAttributes() {
        return {&coldJunctionChannel, &sensor, &sensorRanges, &capability, &mode, &firstList, &secondList};
    }
    void showEntry();
    nZVMSEL200::iInputProviderExpert* findInput(tStatus2& status);

    const tCJCChannelEntry* entry = nullptr;
    std::u16string cjcChannel;

    tAttribute<tText> coldJunctionChannel{kColdJunctionChannel}, sensorRanges{kSensorRangesClass};
    tAttributeEnum<tBuiltInSensor> sensor{kBuiltInSensor};
    tAttributeEnum<tCJCCapability> capability{kColdJunctionCapability};
    tAttributeEnum<tCoefficientMode> mode{kAccessoryCoefficientMode};
    tAttribute<tNumbers> firstList{kAccessoryFirstCoefficients}, secondList{kAccessorySecondCoefficients};
};

}

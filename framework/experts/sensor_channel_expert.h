#pragma once
// The last expert of a channel that measures a current or a resistance as the volts across it. Users give it limits and
// get readings in amperes or ohms; its parent knows volts alone. Other measurements pass through as they are.

#include "framework/attributes/attribute.h"
#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/provider.h"
#include "framework/experts/channel_expert.h"
#include "framework/expressions/input_scales.h"

namespace nZVMEL200 {

class tSensorChannelExpert final
    : public nZVORB100::tInterface<tSensorChannelExpert, iChannelExpert, iChannelExpertScaler, iAttributeProvider,
                                   nZVMSEL200::iInputProviderExpert> {
  public:
    // Creates a child for the channel if its kSensorRangesClass names a sensor with a shunt; else, and on an error,
    // null. Task and parent live longer than the child.
    static std::unique_ptr<tSensorChannelExpert> createFor(iChannelExpert& parent, iTaskFacade& task, tStatus2& status);
    ~tSensorChannelExpert() override;

    // This is called before the parent is compiled, and hands it the limits in volts. Raises kValueNotAllowed for a
    // shunt or an excitation that is not above 0.
    void requestLimits(tStatus2& status);
    // This is called after the parent is compiled, and takes over its actual limits.
    void takeActualLimits(tStatus2& status);

    void setChildChannelExpert(iChannelExpert* child, tStatus2& status) override;
    iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override;
    iAttribute* queryChannelAttributePtr(u32 id, std::u16string_view channelName, tStatus2& status) override;
    nZVORB100::tObject* queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID wanted, tStatus2& status) override;
    nZVORB100::tObject* queryChannelExpertInterfaceChainToChild(nZVORB100::tClassID wanted, tStatus2& status) override;
    void exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;

    double scale(double value, u32 selector, tScaling scaling, u32 parameter, u32* indicator,
                 tStatus2& status) override;
    const iInputExpression* getInputExpression(bool& changed, tStatus2& status) override;

    // Finds only this expert's own attributes, not those of its parent.
    iAttribute* getAttribute(u32 id, tStatus2& status) override;
    iAttribute* getAttribute(u32 id, std::u16string_view, tStatus2& status) override {
        return getAttribute(id, status);
    }

  private:
    tSensorChannelExpert(iChannelExpert& parentExpert, iTaskFacade& owner) : parent(parentExpert), task(owner) {}

    std::array<tAttributeBase*, 4> listAttributes() { return {&option6130, &shunt, &minimum, &maximum}; }
    tAttribute<double>* getOfParent(u32 id, tStatus2& status);
    template <class T> T* findInParents(tStatus2& status);
    // What the user's value is multiplied by to give volts; null for volts themselves.
    tAttribute<double>* findFactor(tStatus2& status);
    double getRequestedFactor(tStatus2& status);

    iChannelExpert& parent;
    iTaskFacade& task;
    tAttribute<i32> option6130{kOption6130};
    tAttribute<double> shunt{kCurrentShuntResistance}, minimum{kMinimum}, maximum{kMaximum};
    double voltsPerUnit = 1.0; // of the last compile
    tInputLinearScaleExpression fromVolts;
};

}

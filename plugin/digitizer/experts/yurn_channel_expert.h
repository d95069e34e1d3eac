#pragma once
// The expert of a digitizer's channel. Its attributes are those of one channel of the attribute set.

#include "plugin/digitizer/experts/plain_experts.h"
#include "plugin/settings/fields/digitizer/data_type.h"

namespace nZVHSDE4QLR100 {

class tAttributes;

// Until it is initialized, operations that need the attributes raise kChannelNotInitialized.
class tYurnChannelExpert
    : public tRegisteredDerived<tYurnChannelExpert, tLinearChannelExpert, nZVMEL200::iChannelExpertScaler> {
  public:
    static constexpr u32 kHighestCode = 2; // the selector of `scale`; any other one asks for the lowest code

    // The attribute set lives longer than the expert.
    virtual void initialize(std::u16string_view channelName, const tPhysicalChannelConfiguration& physical,
                            u32 channelIndex, tAttributes& attributeSet, tStatus2& status);
    // The data type that the channel's stream was compiled to deliver.
    void setReadType(nZVHSDR4QLR100::tDataType type) { readType = type; }
    const iInputExpression* getInputExpression(bool& changed, tStatus2& status) override;

    using tLinearChannelExpert::queryChannelAttributePtr;
    iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override { return _callDeviceExpert(id, status); }
    // Only a device without hardware has the scaler; asking another one for it gives kUndefined.
    tObject* queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID wanted, tStatus2& status) override;
    // Returns the highest or the lowest raw code, as the selector says; raises kOutOfRange and returns 0 for a
    // resolution outside 1 to 32 bits.
    double scale(double, u32 selector, nZVMEL200::tScaling, u32, u32*, tStatus2& status) override;

  protected:
    iAttribute* _callDeviceExpert(u32 id, tStatus2& status) const;

    tAttributes* attributes = nullptr; // once it is initialized
    u32 index = 0;

  private:
    bool isInitialized(tStatus2& status) const;

    nZVHSDR4QLR100::tDataType readType;
};

}

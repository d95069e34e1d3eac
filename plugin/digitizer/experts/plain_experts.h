#pragma once
// What the experts of a digitizer and of its temperature sensors have in common: they stand in no chain of accessories,
// time their own task, and export nothing.

#include "framework/broker/registered.h"
#include "framework/experts/control_provider_expert.h"
#include "framework/experts/device_expert.h"
#include "framework/experts/timing_expert.h"
#include "framework/expressions/input_scales.h"
#include "framework/streaming/terminal.h"

namespace nZVHSDE4QLR100 {

using nZVMEL200::iAttribute;
using nZVMEL200::iChannelExpert;

// Null when none has that ID.
inline iAttribute* findByID(std::span<nZVMEL200::tAttributeBase* const> attributes, u32 id) {
    for (auto* attribute : attributes)
        if (attribute->getID() == id) return attribute;
    return nullptr;
}

// A channel whose samples are scaled by a gain and an offset.
class tLinearChannelExpert
    : public nZVORB100::tInterface<tLinearChannelExpert, iChannelExpert, nZVMSEL200::iInputProviderExpert> {
  public:
    const std::u16string& getName() const { return name; }
    const tInputDataSpecification& getInputDataSpecification() const { return samples; }
    // Raises kDigitizerInternal for samples that do not have 8, 16 or 32 bits.
    void setScaling(u32 primitiveID, double gain, double offset, u32 sampleBits, tStatus2& status);
    const iInputExpression* getInputExpression(bool&, tStatus2&) override { return &line; }

    tObject* queryChannelExpertInterfaceChainToParent(nZVORB100::tClassID wanted, tStatus2& status) override;
    tObject* queryChannelExpertInterfaceChainToChild(nZVORB100::tClassID wanted, tStatus2& status) override {
        return queryChannelExpertInterfaceChainToParent(wanted, status);
    }
    using iChannelExpert::queryChannelAttributePtr;
    iAttribute* queryChannelAttributePtr(u32, std::u16string_view, tStatus2&) override { return nullptr; }
    void setChildChannelExpert(iChannelExpert*, tStatus2&) override {}
    void exportChannelAttributes(nZVORB100::iObjectWriter&, tStatus2&) override {}

  protected:
    std::u16string name;
    tInputDataSpecification samples;

  private:
    tInputLinearScaleExpression line;
};

class tPlainDeviceExpert : public nZVORB100::tInterface<tPlainDeviceExpert, iDeviceExpert, iControlProviderExpert,
                                                        iTerminalProviderExpert, nZVMEL200::iTimingExpert> {
  public:
    // The expert itself answers for its four interfaces.
    tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;

    void setParentExpert(iDeviceExpert&, tStatus2&) override {}
    void addChildExpert(iDeviceExpert&, tStatus2&) override {}
    void analyzeChannels(tStatus2&) override {}
    void analyzeTiming(tStatus2&) override {}
    void exportDeviceAttributes(nZVORB100::iObjectWriter&, tStatus2&) override {}
    void exportAttributes(nZVORB100::iObjectWriter&, tStatus2&) override {}

  protected:
    // Raises kNoPhysicalChannelNamed and returns an empty name when there is none.
    static std::u16string_view getPhysicalChannel(const tPhysicalChannelConfiguration& physical, tStatus2& status);
    // Raises kInputUsedTwice, because the task has a channel on that physical channel already.
    static void refuseSecondChannel(const tLinearChannelExpert& bound, std::u16string_view wantedName,
                                    const tPhysicalChannelConfiguration& physical, tStatus2& status);
};

}

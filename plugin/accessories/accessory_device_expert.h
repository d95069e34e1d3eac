#pragma once
// The base of an accessory's device experts. They have no channels and no attributes of their own: the parent creates
// each channel, and they wrap it.

#include "framework/experts/device_expert.h"
#include "plugin/accessories/accessory_channel_expert.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

class tAccessoryDeviceExpert : public nZVORB100::tInterface<tAccessoryDeviceExpert, iDeviceExpert> {
  public:
    void initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr configuration, tStatus2& status) override;
    void setParentExpert(iDeviceExpert& parentExpert, tStatus2& status) override;
    void addChildExpert(iDeviceExpert&, tStatus2&) override {}

    // Raises kNullPointer without a parent or a board. After a failure the parent does not have the channel either.
    iChannelExpert* createChannel(std::u16string_view name, const tPhysicalChannelConfigurationItr& connectedTo,
                                  tStatus2& status) final;
    void disableChannel(std::u16string_view name, tStatus2& status) final;
    void exportDeviceAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) final;

    void analyzeChannels(tStatus2&) final {}
    void analyzeTiming(tStatus2&) final {}
    void compile(tStatus2& status) final;

    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID, tStatus2&) override { return nullptr; }
    nZVMEL200::iAttribute* queryDeviceAttributePtr(u32 id, tStatus2& status) final;

  protected:
    virtual std::unique_ptr<tAccessoryChannelExpert> _wrapChannel(std::u16string_view name,
                                                                  iChannelExpert& parentChannel,
                                                                  const tPhysicalChannelConfiguration& physical,
                                                                  tStatus2& status) = 0;

    nZVMEL200::iTaskFacade* task = nullptr;
    IwqsObjectEZPtr device; // what the expert is bound to
    const tDeviceDescriptor* board = nullptr;

  private:
    iDeviceExpert* parent = nullptr;
    std::vector<std::unique_ptr<tAccessoryChannelExpert>> channels;
};

}

#pragma once
// What the channel experts of multimeter, generator and supply have in common: their attributes and their names.

#include "framework/attributes/attribute_enum.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/experts/physical_channel_configuration.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/experts/attribute_map.h"
#include "plugin/experts/scaling_channel_expert.h"
#include "plugin/lab_board/storage/calibration_data_retrievers.h"

namespace nZVQLX100 {

// The device that an expert is bound to. It lives longer than its channels.
struct tInstrumentDevice {
    nZVMEL200::iTaskFacade* task = nullptr;
    const tDeviceDescriptor* board = nullptr;
    nZVORB100::tGUID guid;
    std::u16string name; // "Dev1"
    bool isWithoutHardware = false;
    tOwned<iCalibrationDataRetriever> retriever; // null until the constants are loaded
};

class tInstrumentChannelExpert : public tScalingChannelExpert {
  public:
    // This is called once, before anything else. The parent may be null.
    void initializeChannel(const tInstrumentDevice& boundDevice, std::u16string_view name,
                           const tPhysicalChannelConfiguration& physical, iChannelExpert* parentExpert,
                           tStatus2& status);

    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override;
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32, std::u16string_view, tStatus2&) override { return nullptr; }
    void exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;

    virtual void analyzeChannel(tStatus2&) { attributes.markUnchanged(); }

    const tCaseInsensitiveBasicString& getName() const { return channelName; }
    const tCaseInsensitiveBasicString& getPhysicalName() const { return physicalName; }

  protected:
    // Registers the attributes, and gives them their defaults and ranges.
    virtual void _setUp(tStatus2& status) = 0;

    const tInstrumentDevice* device = nullptr;
    tCaseInsensitiveBasicString physicalName; // "vpsPos"
    tQIOAttributeMap attributes;
    tAttribute<tText> physicalChannel{kPhysicalChannel}, text6438{kOption6438};
    tAttributeEnum<tChannelType> channelType{kChannelType};

  private:
    std::u16string fullName; // "Dev1/vpsPos"
    tRange<std::u16string_view> onlyThisChannel;
};

}

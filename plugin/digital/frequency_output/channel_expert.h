#pragma once
// The one channel of a frequency-output task: the requested frequency becomes the settings of the generator.

#include "framework/experts/physical_channel_configuration.h"
#include "framework/experts/settings_manager.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/digital/frequency_output/attribute_manager.h"
#include "plugin/experts/channel_expert.h"
#include "plugin/settings/digital_lines.h"

namespace nZVQLX100 {

// Every failure names the channel.
class tTarskFREQOUTChannelExpert final : public tChannelExpert {
  public:
    // The task, the manager and the parent, which may be null, live longer than the expert.
    tTarskFREQOUTChannelExpert(nZVMEL200::iTaskFacade& owner, std::u16string_view name,
                               const tPhysicalChannelConfiguration& physical, iChannelExpert* parentExpert,
                               tTarskCtrAttributeManager& attributeManager, const tDeviceDescriptor& board,
                               tStatus2& status);

    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override {
        return manager.channelAttributes.getAttribute(id, status);
    }
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32, std::u16string_view, tStatus2&) override { return nullptr; }
    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID, tStatus2&) override { return nullptr; }
    void exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;

    // Raises kFrequencyOutOfReach for a frequency that the generator cannot make.
    void compile(tStatus2& status);

    const std::u16string& getName() const { return channelName; }
    u32 getPrimitiveID() const { return generator.getPrimitiveID(); }
    using tChannelExpert::_addChannelNameToStatus;

  private:
    tTarskCtrAttributeManager& manager;
    const double timebase; // Hz
    tSettingsManager<nZVQLR100::tTarskFREQOUTPrimitiveSettings> generator;
};

}

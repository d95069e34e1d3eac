#pragma once
// The expert of a channel of the lab board's oscilloscope. To the user it has a probe and a filter that is on or off,
// which stand for the digitizer's attenuation and bandwidth.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/lab_board.h"
#include "framework/attributes/provider.h"
#include "plugin/digitizer/experts/yurn_channel_expert.h"

namespace nZVQLX100 {

class tHarlo2LanvexChannelExpert final
    : public tRegisteredDerived<tHarlo2LanvexChannelExpert, nZVHSDE4QLR100::tYurnChannelExpert,
                                nZVMEL200::iAttributeProvider> {
  public:
    explicit tHarlo2LanvexChannelExpert(nZVMEL200::iTaskFacade* owner = nullptr);

    void initialize(std::u16string_view channelName, const tPhysicalChannelConfiguration& physical, u32 channelIndex,
                    nZVHSDE4QLR100::tAttributes& attributeSet, tStatus2& status) override;

    // Finds the attributes whose defaults the lab board sets.
    nZVMEL200::iAttribute* getAttribute(u32 id, tStatus2& status) override;
    nZVMEL200::iAttribute* getAttribute(u32, std::u16string_view, tStatus2&) override { return nullptr; }
    using tYurnChannelExpert::queryChannelAttributePtr;
    nZVMEL200::iAttribute* queryChannelAttributePtr(u32 id, tStatus2& status) override;
    void exportChannelAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override;

    // These copy the user's settings to the digitizer's attributes before a compile, and the results back after it.
    void pushChannelSettings(tStatus2& status);
    void pullChannelSettings(tStatus2& status);

  private:
    std::array<nZVMEL200::tAttributeBase*, 4> getAttributes() {
        return {&filterCutoff, &filterEnable, &option6438, &probeAttenuation};
    }

    tAttribute<double> filterCutoff{kFilterCutoff};
    tAttribute<u32> filterEnable{kFilterEnable};
    tAttribute<tText> option6438{kOption6438};
    tAttribute<double> probeAttenuation{kProbeAttenuation};
};

}

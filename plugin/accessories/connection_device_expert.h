#pragma once
// Serves the terminals of an accessory in a task, or those that are built into a board. It is bound to either.

#include "framework/broker/registered.h"
#include "plugin/accessories/accessory_device_expert.h"
#include "plugin/experts/caps_provider.h"

namespace nZVQLX100 {

class tConnectionDeviceExpert final
    : public tRegisteredDerived<tConnectionDeviceExpert, tAccessoryDeviceExpert, iCapsProvider> {
  public:
    // Raises kNullPointer when the parent does not tell its board.
    void setParentExpert(iDeviceExpert& parentExpert, tStatus2& status) override;
    nZVORB100::tObject* queryExpertInterface(nZVORB100::tClassID wanted, tStatus2& status) override;
    const tDeviceDescriptor& getCaps() const override { return *board; }

  protected:
    std::unique_ptr<tAccessoryChannelExpert> _wrapChannel(std::u16string_view name, iChannelExpert& parentChannel,
                                                          const tPhysicalChannelConfiguration& physical,
                                                          tStatus2& status) override;
};

}

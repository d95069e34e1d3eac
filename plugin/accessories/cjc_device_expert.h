#pragma once
// Serves an accessory with a cold-junction sensor in a task. It is bound to the connection between board and accessory.

#include "framework/broker/registered.h"
#include "plugin/accessories/accessory_device_expert.h"

namespace nZVQLX100 {

class tCJCAccessoryDeviceExpert final : public tRegisteredDerived<tCJCAccessoryDeviceExpert, tAccessoryDeviceExpert> {
  public:
    // Raises kNullPointer when the connection, its board or its accessory is missing.
    void initialize(nZVMEL200::iTaskFacade& owner, IwqsObjectEZPtr connection, tStatus2& status) override;

  protected:
    std::unique_ptr<tAccessoryChannelExpert> _wrapChannel(std::u16string_view name, iChannelExpert& parentChannel,
                                                          const tPhysicalChannelConfiguration& physical,
                                                          tStatus2& status) override;

  private:
    u32 productID = 0;         // of the accessory
    std::u16string cjcChannel; // the board's channel that measures the sensor
};

}

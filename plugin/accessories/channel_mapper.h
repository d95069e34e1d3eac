#pragma once
// Tells the hardware configuration which experts an analog input gets because of the accessories of its board: after
// the board's own at most one connection expert, then a CJC expert for each accessory with a sensor.

#include "framework/broker/registered.h"
#include "framework/devices/channel_mapper.h"

namespace nZVQLX100 {

class tChildAccessoriesPhysicalChannelMapper final
    : public tRegistered<tChildAccessoriesPhysicalChannelMapper, nZVMHWCF100::iParentPhysicalChannelMapper> {
  public:
    // Raises kNoSuchPhysicalChannel when the board has accessories and the channel is not on its connectors.
    void mapParentPhysicalChannel(const nZVMHWCF100::tMHWConfiguration& configuration,
                                  const nZVMHWCF100::tExpertChainEntry& parent, nZVMHWCF100::tExpertChain& chain,
                                  tStatus2& status) override;
};

}

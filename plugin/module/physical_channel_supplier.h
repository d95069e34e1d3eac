#pragma once
// Tells the hardware configuration which channels a board has.

#include "framework/broker/registered.h"
#include "framework/devices/physical_channel.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

class tPhysicalChannelSupplier : public tRegistered<tPhysicalChannelSupplier, nZVMHWCF100::iPhysicalChannelSupplier> {
  public:
    void supplyPhysicalChannels(const nZVORB100::tGUID& device,
                                std::vector<nZVMHWCF100::tPhysicalChannelInfo>& channels,
                                const nZVMHWCF100::tMHWConfiguration& configuration, tStatus2& status) override;

  protected:
    // Other names of a port or a line.
    virtual std::vector<std::u16string> _getAliases(const nBoards::tDigitalChannel&) const { return {}; }
};

// The supplier of the multifunction boards: each line is also known by its number on the device, and by its terminal.
class tQIOPhysicalChannelSupplier final
    : public tRegisteredDerived<tQIOPhysicalChannelSupplier, tPhysicalChannelSupplier> {
  protected:
    std::vector<std::u16string> _getAliases(const nBoards::tDigitalChannel& channel) const override;
};

}

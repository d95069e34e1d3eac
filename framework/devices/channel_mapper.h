#pragma once
// The part of a device's driver that knows which experts a channel needs because of what is cabled to the device.

#include "framework/broker/guid.h"
#include "framework/broker/object.h"
#include "framework/status/status.h"

#include <string>
#include <vector>

namespace nZVMHWCF100 {

class tMHWConfiguration;

struct tExpertChainEntry {
    nZVORB100::tGUID device; // the object of the configuration store that the expert is bound to
    std::vector<std::u16string> channels;
    std::string expertClass;

    friend bool operator==(const tExpertChainEntry&, const tExpertChainEntry&) = default;
};

// Each expert is the parent of the next one.
using tExpertChain = std::vector<tExpertChainEntry>;

class iParentPhysicalChannelMapper : public nZVORB100::tInterface<iParentPhysicalChannelMapper, nZVORB100::tObject> {
  public:
    // Fills an empty chain, beginning with the parent.
    virtual void mapParentPhysicalChannel(const tMHWConfiguration& configuration, const tExpertChainEntry& parent,
                                          tExpertChain& chain, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMHWCF100::iParentPhysicalChannelMapper);

#pragma once
// The channels of a device that users can pick, and the part of its driver that knows them.

#include "framework/broker/guid.h"
#include "framework/broker/object.h"
#include "framework/status/status.h"

#include <string>
#include <vector>

namespace nZVMHWCF100 {

class tMHWConfiguration;

struct tPhysicalChannelInfo {
    nZVORB100::tGUID device;
    std::u16string name;                     // "ai0", "port0/line0"
    std::vector<i32> terminalConfigurations; // the ways in which it can be wired
    std::vector<u32> usageTypes;             // what it can measure or put out
    std::string expertClass;                 // the expert that serves the channel in a task
    u32 index = 0, channelClass = 0;

    bool isPort = false, isLine = false;
    u32 portNumber = 0, lineNumber = 0;    // lines are numbered over the whole device
    std::vector<std::u16string> expansion; // a port's lines
    std::vector<std::u16string> aliases;   // other names of a line
};

class iPhysicalChannelSupplier : public nZVORB100::tInterface<iPhysicalChannelSupplier, nZVORB100::tObject> {
  public:
    // Appends the channels of the device. What was added before an error stays.
    virtual void supplyPhysicalChannels(const nZVORB100::tGUID& device, std::vector<tPhysicalChannelInfo>& channels,
                                        const tMHWConfiguration& configuration, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMHWCF100::iPhysicalChannelSupplier);

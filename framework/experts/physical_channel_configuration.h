#pragma once
// What a channel of a task measures, or drives.

#include "framework/broker/guid.h"

#include <string>
#include <vector>

namespace nZVMEL200 {

struct tPhysicalChannelConfiguration {
    nZVORB100::tGUID device = {};
    std::vector<std::u16string> channels = {}; // of the device: "ai0"; at least one
    // The name of the device, for a channel that the user may move to another one of its channels. Else empty.
    std::u16string endpointDevice = {};

    bool isEndpoint() const { return !endpointDevice.empty(); }
};

}

using nZVMEL200::tPhysicalChannelConfiguration;

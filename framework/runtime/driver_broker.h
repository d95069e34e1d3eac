#pragma once
// Brings devices up and down and gives out their clients.

#include "framework/runtime/driver.h"

namespace nZVMRL120 {

struct tDriverBroker {
    // Runs the device's initializer or finalizer. A device whose start failed is not up; it can be tried again.
    static void startDevice(const tDriverProxy& device, tStatus2& status);
    static void stopDevice(const tDriverProxy& device, tStatus2& status);

    // An initialised client, or null.
    static tOwned<iDriverClient> createDriverClient(const tDriverProxy& device, tStatus2& status);
};

}

using nZVMRL120::tDriverBroker;

#pragma once
// The supervisors that maintain a device: its message channel, and what is done for it on another host.

#include "framework/broker/guid.h"
#include "framework/runtime/settings.h"

namespace nZVQLR100 {

struct tNessardBatchFields {
    u32 word = 0; // only the kernel side gives it a meaning

    template <class List> void external(List& list) { list(word); }
};

struct tRemoteChildDeviceDisablerFields {
    nZVORB100::tGUID device;

    template <class List> void external(List& list) { list(device); }
};

struct tRemotingCalibrationManagerFields {
    u32 productID = 0;
    nZVORB100::tGUID device;
    std::string managerClass; // of the device's own calibration manager

    template <class List> void external(List& list) { list(productID, device, managerClass); }
};

}

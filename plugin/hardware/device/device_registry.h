#pragma once
// The boards that are in use. All users of a board share it: it is built for the first user and destroyed when the last
// one releases it.

#include "plugin/hardware/device/device.h"

namespace nZVQLP100 {

struct tDeviceRelease {
    u32 deviceID = 0;
    void operator()(tTessalySeriesDevice*) const;
};

// A share in a board, which is released when the pointer is destroyed.
using tDeviceShare = std::unique_ptr<tTessalySeriesDevice, tDeviceRelease>;

// Null on an error. The GUID of the first user names the board in descriptions of failures.
tDeviceShare acquireDevice(u32 deviceID, const nZVORB100::tGUID& guid, tStatus2& status);

}

#pragma once
// The boards that are in use. All users of a board share it: it is built for the first user and goes with
// the last one.

#include "plugin/hardware/device/device.h"

namespace nZVQLP100 {

struct tDeviceRelease {
    u32 deviceID = 0;
    void operator()(tTessalySeriesDevice*) const;
};

// A share in a board, given back when it goes.
using tDeviceShare = std::unique_ptr<tTessalySeriesDevice, tDeviceRelease>;

// Null on an error. The GUID of the first user names the board in descriptions of failures.
tDeviceShare acquireDevice(u32 deviceID, const nZVORB100::tGUID& guid, tStatus2& status);

}

#pragma once
// The device of this machine that a service tool names.

#include "framework/broker/guid.h"
#include "framework/status/status.h"

namespace nZVQLR100 {

struct tNamedDevice {
    nZVORB100::tGUID guid;
    u32 productID = 0;
};

// Among the devices of this moment. -50004 for a null name, -50401 for an unknown one.
tNamedDevice findNamedDevice(const char* name, tStatus2& status);

}

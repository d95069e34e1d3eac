#pragma once
// The device of this machine that a service tool names.

#include "framework/broker/guid.h"
#include "framework/status/status.h"

namespace nZVQLR100 {

struct tNamedDevice {
    nZVORB100::tGUID guid;
    u32 productID = 0;
};

// Searches the devices that are present now. Raises kNullPointer for a null name, kUnknownDevice for an unknown one.
tNamedDevice findNamedDevice(const char* name, tStatus2& status);

}

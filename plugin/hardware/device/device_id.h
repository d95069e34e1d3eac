#pragma once
// The number under which the run time finds a board in the device tree.

#include "framework/broker/guid.h"
#include "framework/status/status.h"

namespace nZVQLP100 {

// Raises kNoDevice when the board sits in no slot of this computer.
u32 getDeviceID(const nZVORB100::tGUID& device, tStatus2& status);

}

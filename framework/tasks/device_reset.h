#pragma once
// A reset of a device first takes it away from the tasks that have it.

#include "framework/runtime/driver_proxy.h"

namespace nZVMEL200 {

class tMeasurementTask;

// Every task of the device is stopped and uncommitted, then its driver is reset. Other threads may be using these
// tasks: a call that waits ends with kAborted, and until the reset is over no task can be committed on the device.
void resetDevice(const tDriverProxy& device, tStatus2& status);

// A task calls these when it gets a runtime, and when that goes. During a reset the first raises kWrongState.
void addTaskOfDevice(tMeasurementTask& task, const nZVORB100::tGUID& device, tStatus2& status);
void removeTaskOfDevice(const tMeasurementTask& task);
// A task that has been removed calls this before it is destroyed, since a reset may have found it just before.
void waitForResetsOf(const tMeasurementTask& task);

}

#pragma once
// Resets a device, and first takes it away from the tasks that have it.

#include "framework/runtime/driver_proxy.h"

namespace nZVMEL200 {

class tMeasurementTask;

// Stops and uncommits every task of the device, then resets its driver. No other thread may be working with one of
// these tasks.
void resetDevice(const tDriverProxy& device, tStatus2& status);

// A task calls these when it gets a runtime, and when that goes.
void addTaskOfDevice(tMeasurementTask& task, const nZVORB100::tGUID& device);
void removeTaskOfDevice(const tMeasurementTask& task);

}

#include "framework/tasks/device_reset.h"

#include "framework/platform/host_name.h"
#include "framework/runtime/driver_broker.h"
#include "framework/status/always.h"
#include "framework/tasks/measurement_task.h"

namespace nZVMEL200 {
namespace {

struct tTaskOfDevice {
    tMeasurementTask* task;
    nZVORB100::tGUID device;
};

std::mutex lock;
std::list<tTaskOfDevice> tasks;

bool isSameHost(const std::string& first, const std::string& second) {
    return first == second || (isLocalHost(first) && isLocalHost(second));
}

tMeasurementTask* findTask(const tDriverProxy& wanted) {
    const std::lock_guard guard(lock);
    for (const auto& [task, device] : tasks)
        if (device == wanted.getDeviceGUID() && isSameHost(task->getHostName(), wanted.getHostName())) return task;
    return nullptr;
}

}

void addTaskOfDevice(tMeasurementTask& task, const nZVORB100::tGUID& device) {
    const std::lock_guard guard(lock);
    tasks.push_back({&task, device});
}

void removeTaskOfDevice(const tMeasurementTask& task) {
    const std::lock_guard guard(lock);
    tasks.remove_if([&](const tTaskOfDevice& known) { return known.task == &task; });
}

void resetDevice(const tDriverProxy& device, tStatus2& status) {
    guarded(status, [&] {
        while (tMeasurementTask* const task = findTask(device))
            always(status, [&](tStatus2& own) { task->uncommit(own); });
        if (const auto client = tDriverBroker::createDriverClient(device, status)) client->resetDevice(status);
    });
}

}

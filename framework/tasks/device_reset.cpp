#include "framework/tasks/device_reset.h"

#include "framework/platform/host_name.h"
#include "framework/runtime/driver_broker.h"
#include "framework/status/always.h"
#include "framework/tasks/measurement_task.h"

#include <condition_variable>

namespace nZVMEL200 {
namespace {

struct tTaskOfDevice {
    tMeasurementTask* task;
    nZVORB100::tGUID device;
};

struct tReset {
    const tDriverProxy& device;
    tMeasurementTask* task = nullptr; // the one that is being uncommitted
};

std::mutex lock; // never held while a task is called
std::condition_variable resetHasMovedOn;
std::list<tTaskOfDevice> tasks;
std::list<tReset> resets;

bool isSameHost(const std::string& first, const std::string& second) {
    return first == second || (isLocalHost(first) && isLocalHost(second));
}

bool concerns(const tReset& reset, const tTaskOfDevice& entry) {
    return entry.device == reset.device.getDeviceGUID() &&
           isSameHost(entry.task->getHostName(), reset.device.getHostName());
}

// Lets go of one task and takes the next; false when the device has none left.
bool takeNextTask(tReset& reset) {
    const std::lock_guard guard(lock);
    const auto next = std::ranges::find_if(tasks, [&](const tTaskOfDevice& entry) { return concerns(reset, entry); });
    reset.task = next == tasks.end() ? nullptr : next->task;
    resetHasMovedOn.notify_all();
    return reset.task != nullptr;
}

}

void addTaskOfDevice(tMeasurementTask& task, const nZVORB100::tGUID& device, tStatus2& status) {
    const std::lock_guard guard(lock);
    const tTaskOfDevice entry{&task, device};
    if (std::ranges::any_of(resets, [&](const tReset& reset) { return concerns(reset, entry); }))
        return raise(status, kWrongState, because(u"The device is being reset; try again afterwards").ofDevice(device));
    tasks.push_back(entry);
}

void removeTaskOfDevice(const tMeasurementTask& task) {
    const std::lock_guard guard(lock);
    tasks.remove_if([&](const tTaskOfDevice& known) { return known.task == &task; });
}

void waitForResetsOf(const tMeasurementTask& task) {
    std::unique_lock guard(lock);
    resetHasMovedOn.wait(guard, [&] { return std::ranges::count(resets, &task, &tReset::task) == 0; });
}

void resetDevice(const tDriverProxy& device, tStatus2& status) {
    guarded(status, [&] {
        std::unique_lock guard(lock);
        const auto reset = resets.insert(resets.end(), {device});
        guard.unlock();
        const tFinally end(status, [&](tStatus2&) {
            const std::lock_guard last(lock);
            resets.erase(reset);
            resetHasMovedOn.notify_all();
        });
        while (takeNextTask(*reset)) always(status, [&](tStatus2& own) { reset->task->uncommitForReset(own); });
        if (const auto client = tDriverBroker::createDriverClient(device, status)) client->resetDevice(status);
    });
}

}

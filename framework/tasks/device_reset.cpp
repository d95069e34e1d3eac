#include "framework/tasks/device_reset.h"

#include "framework/platform/host_name.h"
#include "framework/runtime/driver_broker.h"
#include "framework/status/always.h"
#include "framework/tasks/measurement_task.h"

#include <condition_variable>
#include <utility>

namespace nZVMEL200 {
namespace {

struct tTaskOfDevice {
    tMeasurementTask* task;
    nZVORB100::tGUID device;
};

class tReset;

std::mutex lock; // never held while a task is called
std::condition_variable resetHasMovedOn;
std::list<tTaskOfDevice> tasks;
tReset* latestReset = nullptr;

bool isSameHost(const std::string& first, const std::string& second) {
    return first == second || (isLocalHost(first) && isLocalHost(second));
}

// A reset that is under way. They link to each other, since taking a device away from its tasks must need no memory.
class tReset {
  public:
    explicit tReset(const tDriverProxy& wanted) : device(wanted) {
        const std::lock_guard guard(lock);
        earlier = std::exchange(latestReset, this);
    }
    ~tReset() {
        const std::lock_guard guard(lock);
        tReset** link = &latestReset;
        while (*link != this) link = &(*link)->earlier;
        *link = earlier;
    }
    tReset(const tReset&) = delete;
    tReset& operator=(const tReset&) = delete;

    // Lets go of one task and takes the next; null when the device has none left.
    tMeasurementTask* takeNextTask() {
        const std::lock_guard guard(lock);
        const auto next = std::ranges::find_if(tasks, [&](const tTaskOfDevice& entry) { return concerns(entry); });
        task = next == tasks.end() ? nullptr : next->task;
        resetHasMovedOn.notify_all();
        return task;
    }

    // The caller of these holds the lock.
    template <class Predicate> static bool any(Predicate holds) {
        for (const tReset* reset = latestReset; reset; reset = reset->earlier)
            if (holds(*reset)) return true;
        return false;
    }
    bool concerns(const tTaskOfDevice& entry) const {
        return entry.device == device.getDeviceGUID() && isSameHost(entry.task->getHostName(), device.getHostName());
    }
    bool hasTaken(const tMeasurementTask& wanted) const { return task == &wanted; }

  private:
    const tDriverProxy& device;
    tMeasurementTask* task = nullptr;
    tReset* earlier;
};

}

void addTaskOfDevice(tMeasurementTask& task, const nZVORB100::tGUID& device, tStatus2& status) {
    const std::lock_guard guard(lock);
    const tTaskOfDevice entry{&task, device};
    if (tReset::any([&](const tReset& reset) { return reset.concerns(entry); }))
        return raise(status, kWrongState, because(u"The device is being reset; try again afterwards").ofDevice(device));
    tasks.push_back(entry);
}

void removeTaskOfDevice(const tMeasurementTask& task) {
    const std::lock_guard guard(lock);
    tasks.remove_if([&](const tTaskOfDevice& known) { return known.task == &task; });
}

void waitForResetsOf(const tMeasurementTask& task) {
    std::unique_lock guard(lock);
    resetHasMovedOn.wait(guard,
                         [&] { return !tReset::any([&](const tReset& reset) { return reset.hasTaken(task); }); });
}

void resetDevice(const tDriverProxy& device, tStatus2& status) {
    guarded(status, [&] {
        tReset reset(device);
        while (tMeasurementTask* const task = reset.takeNextTask())
            always(status, [&](tStatus2& own) { task->uncommitForReset(own); });
        if (const auto client = tDriverBroker::createDriverClient(device, status)) client->resetDevice(status);
    });
}

}

#include "simulation/analog_output/output_task.h"

namespace nSimulation {

// Some of the settings name no device, so the task is found by its runtime alone.
std::shared_ptr<tOutputTask> tOutputTask::of(u32 runtimeID) {
    static std::mutex lock;
    static std::vector<std::pair<u32, std::weak_ptr<tOutputTask>>> tasks;
    const std::lock_guard guard(lock);
    std::erase_if(tasks, [](const auto& known) { return known.second.expired(); });
    for (const auto& [id, known] : tasks)
        if (auto task = id == runtimeID ? known.lock() : nullptr) return task;
    const std::shared_ptr<tOutputTask> task(new tOutputTask); // whose memory does not wait for the list
    tasks.emplace_back(runtimeID, task);
    return task;
}

}

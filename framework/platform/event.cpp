#include "framework/platform/event.h"

#include "framework/platform/clock.h"

#include <algorithm>
#include <map>

namespace {

struct tOpenEvents {
    std::mutex lock;
    std::map<u64, tEvent*> events;
    u64 lastHandle = 0;
};

tOpenEvents& open() {
    static tOpenEvents& instance = *new tOpenEvents; // never destroyed: a task may be a global object
    return instance;
}

u64 add(tEvent* event) {
    const std::lock_guard guard(open().lock);
    open().events.emplace(++open().lastHandle, event);
    return open().lastHandle;
}

}

tEvent::tEvent() : handle(add(this)) {}

tEvent::~tEvent() {
    const std::lock_guard guard(open().lock);
    open().events.erase(handle);
}

void tEvent::signal(u64 handle) {
    const std::lock_guard guard(open().lock);
    if (const auto found = open().events.find(handle); found != open().events.end()) found->second->signal();
}

void tEvent::onWait(u64 handle, std::function<u64()> doWhatIsDue) {
    const std::lock_guard guard(open().lock);
    const auto found = open().events.find(handle);
    if (found == open().events.end()) return;
    const std::lock_guard own(found->second->lock);
    found->second->source = std::move(doWhatIsDue);
}

void tEvent::signal() {
    {
        const std::lock_guard guard(lock);
        signalled = true;
    }
    changed.notify_all();
}

void tEvent::reset() {
    const std::lock_guard guard(lock);
    signalled = false;
}

bool tEvent::wait(u64 nanoseconds) {
    std::unique_lock guard(lock);
    iClock& clock = getClock();
    const u64 start = clock.getCounter();
    while (!signalled) {
        u64 pause = kForever;
        if (const auto doWhatIsDue = source) {
            guard.unlock();
            pause = doWhatIsDue();
            guard.lock();
            if (signalled) break;
        }
        if (nanoseconds != kForever) {
            const u64 passed = clock.getCounter() - start;
            if (passed >= nanoseconds) return false;
            pause = std::min(pause, nanoseconds - passed);
        }
        if (pause == kForever)
            changed.wait(guard, [&] { return signalled; });
        else
            clock.wait(changed, guard, pause);
    }
    return true;
}

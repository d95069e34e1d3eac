#include "framework/platform/event.h"

#include "framework/platform/clock.h"

#include <map>

namespace {

struct tOpenEvents {
    std::mutex lock;
    std::map<u64, tEvent*> events;
    u64 lastHandle = 0;
};

tOpenEvents& open() {
    static tOpenEvents instance;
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
    if (nanoseconds == kForever) {
        changed.wait(guard, [&] { return signalled; });
        return true;
    }
    iClock& clock = getClock();
    const u64 start = clock.getCounter();
    for (u64 passed = 0; !signalled; passed = clock.getCounter() - start) {
        if (passed >= nanoseconds) return false;
        clock.wait(changed, guard, nanoseconds - passed);
    }
    return true;
}

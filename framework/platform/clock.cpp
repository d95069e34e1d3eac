#include "framework/platform/clock.h"

#include <algorithm>
#include <chrono>
#include <thread>
#include <utility>
#include <vector>

namespace {

class tSystemClock final : public iClock {
  public:
    u64 getCounter() override {
        return static_cast<u64>(std::chrono::nanoseconds(std::chrono::steady_clock::now().time_since_epoch()).count());
    }

    tFixedTime getTime() override {
        return tFixedTime::fromNanoseconds(
            static_cast<u64>(std::chrono::nanoseconds(std::chrono::system_clock::now().time_since_epoch()).count()));
    }

    void sleep(u64 nanoseconds) override {
        constexpr u64 longest = std::numeric_limits<i64>::max();
        std::this_thread::sleep_for(std::chrono::nanoseconds(std::min(nanoseconds, longest)));
    }

    void spin(u64 nanoseconds) override {
        const u64 start = getCounter();
        while (getCounter() - start < nanoseconds) {}
    }

    void wait(std::condition_variable& changed, std::unique_lock<std::mutex>& lock, u64 nanoseconds) override {
        constexpr u64 longest = 3'600'000'000'000; // an hour, after which the caller looks again
        changed.wait_for(lock, std::chrono::nanoseconds(std::min(nanoseconds, longest)));
    }
};

struct tClocks {
    tSystemClock ofSystem;
    std::atomic<iClock*> current = &ofSystem;
    std::mutex lock;
    std::vector<std::pair<const tClockReplacement*, iClock*>> replacements; // the newest is the last one
};

tClocks& getClocks() {
    static tClocks& clocks = *new tClocks; // never destroyed: a task may be a global object
    return clocks;
}

}

void iClock::wait(std::condition_variable&, std::unique_lock<std::mutex>& lock, u64 nanoseconds) {
    lock.unlock();
    sleep(nanoseconds);
    lock.lock();
}

iClock& getClock() { return *getClocks().current; }

tClockReplacement::tClockReplacement(iClock& clock) {
    tClocks& clocks = getClocks();
    const std::lock_guard guard(clocks.lock);
    clocks.replacements.emplace_back(this, &clock);
    clocks.current = &clock;
}

tClockReplacement::~tClockReplacement() {
    tClocks& clocks = getClocks();
    const std::lock_guard guard(clocks.lock);
    std::erase_if(clocks.replacements, [this](const auto& known) { return known.first == this; });
    clocks.current = clocks.replacements.empty() ? &clocks.ofSystem : clocks.replacements.back().second;
}

void waitFor(u64 time, tTimerTimeUnit unit) {
    constexpr u64 usualDelay = 100'000; // nanoseconds by which the system wakes a sleeper too late
    iClock& clock = getClock();
    const u64 start = clock.getCounter();
    const u64 wanted = convertTimerUnits(time, unit, tTimerTimeUnit::nanoseconds) +
                       (unit == tTimerTimeUnit::picoseconds && time % 1000 != 0); // rounded up
    if (wanted > usualDelay && clock.maySleep()) clock.sleep(wanted - usualDelay);
    const u64 passed = clock.getCounter() - start;
    if (passed < wanted) clock.spin(wanted - passed);
}

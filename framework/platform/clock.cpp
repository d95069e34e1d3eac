#include "framework/platform/clock.h"

#include <algorithm>
#include <chrono>
#include <thread>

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

std::atomic<iClock*>& getCurrent() {
    static tSystemClock& systemClock = *new tSystemClock;
    static std::atomic<iClock*> current = &systemClock;
    return current;
}

}

void iClock::wait(std::condition_variable&, std::unique_lock<std::mutex>& lock, u64 nanoseconds) {
    lock.unlock();
    sleep(nanoseconds);
    lock.lock();
}

iClock& getClock() { return *getCurrent(); }

tClockReplacement::tClockReplacement(iClock& clock) : previous(getCurrent().exchange(&clock)) {}
tClockReplacement::~tClockReplacement() { getCurrent() = previous; }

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

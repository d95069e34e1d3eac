#include "simulation/timing/pace.h"

#include <algorithm>
#include <ctime>

namespace nSimulation {
namespace {

// Nobody has replaced the clock yet when the library is loaded.
iClock& ownClock = getClock();

constexpr u64 kLeastPatience = 20'000'000, kLongestWork = 500'000'000; // nanoseconds

// Gives the nanoseconds for which this thread has run.
u64 getProcessorTime() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<u64>(time.tv_sec) * 1'000'000'000 + static_cast<u64>(time.tv_nsec);
}

}

bool tPace::losesGround(tBoardTime reached) {
    if (&getClock() != &ownClock) return false;
    const u64 now = ownClock.getCounter();
    if (!stretch) stretch = tStretch{reached, getProcessorTime(), now};
    stretch->longestStep = std::max(stretch->longestStep, now - stretch->last);
    stretch->last = now;
    // The longest step does not count: the process may have been suspended.
    const u64 passed = now - stretch->begin - stretch->longestStep;
    if (passed < patience) return false;
    const u64 processorTime = getProcessorTime();
    const u64 spent = std::min(passed, kModestShare * (processorTime - stretch->processorTime));
    if (spent < patience) return false;

    const bool isSlower = reached - stretch->from < spent * kNanosecond;
    stretch = tStretch{reached, processorTime, now};
    total += spent;
    if (isSlower) patience = std::max(patience / 2, kLeastPatience);
    return isSlower;
}

bool tPace::isLate() const { return total >= kLongestWork; }

}

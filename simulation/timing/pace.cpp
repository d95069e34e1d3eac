#include "simulation/timing/pace.h"

#include <algorithm>

namespace nSimulation {
namespace {

// Nobody has replaced the clock yet when the library is loaded.
iClock& ownClock = getClock();

constexpr u64 kLeastPatience = 20'000'000; // nanoseconds

}

bool tPace::isTooSlow(tBoardTime reached) {
    if (&getClock() != &ownClock) return false;
    const u64 now = ownClock.getCounter();
    if (!stretch) stretch = tStretch{reached, now};
    stretch->longestStep = std::max(stretch->longestStep, now - stretch->last);
    stretch->last = now;
    // The longest step does not count: the process may have been suspended.
    const u64 spent = now - stretch->begin - stretch->longestStep;
    if (spent < patience) return false;

    const bool losesGround = reached - stretch->from < spent * kNanosecond;
    stretch = tStretch{reached, now};
    if (losesGround) patience = std::max(patience / 2, kLeastPatience);
    return losesGround;
}

}

#pragma once
// The time of a simulated board. It stands still between accesses; each access lets the board do what is due.

#include "framework/platform/clock.h"

#include <mutex>

namespace nSimulation {

// In picoseconds since the board was plugged in: every timebase has a whole number of them.
using tBoardTime = u64;
constexpr tBoardTime kNever = ~tBoardTime(0);
constexpr double toSeconds(tBoardTime time) { return static_cast<double>(time) * 1e-12; }
constexpr tBoardTime toBoardTime(double seconds) { return static_cast<tBoardTime>(seconds * 1e12 + 0.5); }

// Goes on where it was when a test replaces the platform's clock. Can be used from any thread.
class tBoardClock {
  public:
    tBoardTime getNow();
    // When its time was 0, on a scale that all boards share.
    tBoardTime getOrigin();

  private:
    std::mutex lock;
    iClock* clock = &getClock();
    u64 last = clock->getCounter(); // of that clock
    tBoardTime now = 0;
};

}

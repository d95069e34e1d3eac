#pragma once
// The time of a simulated computer and of its boards.

#include "framework/platform/clock.h"

#include <mutex>

namespace nSimulation {

// In picoseconds since the board was plugged in: every timebase has a whole number of them.
using tBoardTime = u64;
constexpr tBoardTime kNever = ~tBoardTime(0), kNanosecond = 1000;
constexpr double toSeconds(tBoardTime time) { return static_cast<double>(time) * 1e-12; }
constexpr tBoardTime toBoardTime(double seconds) { return static_cast<tBoardTime>(seconds * 1e12 + 0.5); }

// Counts picoseconds since the computer was made, and goes on where it was when a test replaces the platform's clock.
// Any thread may use it.
class tComputerClock {
  public:
    tBoardTime getNow();

  private:
    std::mutex lock;
    iClock* clock = &getClock();
    u64 last = clock->getCounter(); // of that clock
    tBoardTime now = 0;
};

// The clock of a board is that of its computer, counted from the moment at which the board was plugged in.
class tBoardClock {
  public:
    explicit tBoardClock(tComputerClock& computerClock) : computer(computerClock), origin(computer.getNow()) {}

    tBoardTime getNow() const { return fromComputer(computer.getNow()); }
    // When a moment of the board was, as a time of day.
    tFixedTime toTimestamp(tBoardTime moment) const;

    // Moments before the board was plugged in are its time 0.
    tBoardTime fromComputer(tBoardTime time) const { return time > origin ? time - origin : 0; }
    tBoardTime toComputer(tBoardTime time) const { return time == kNever ? kNever : time + origin; }

  private:
    tComputerClock& computer;
    const tBoardTime origin;
};

}

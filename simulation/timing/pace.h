#pragma once
// Finds out whether a catch-up loses ground against the computer's own clock. On any other clock it never does.

#include "simulation/timing/board_clock.h"

#include <optional>

namespace nSimulation {

class tPace {
  public:
    // The catch-up asks again and again, with the moment that it has reached. A verdict takes a quarter of a second,
    // and less after each one that is true, so that several slow tasks all end within one second.
    bool isTooSlow(tBoardTime reached);

  private:
    struct tStretch {
        tBoardTime from;
        u64 begin, last = begin, longestStep = 0; // in nanoseconds
    };

    std::optional<tStretch> stretch;
    u64 patience = 250'000'000; // nanoseconds
};

}

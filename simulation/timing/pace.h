#pragma once
// Finds out whether a catch-up loses ground against the computer's own clock, or takes too long. On any other clock it
// does neither.

#include "simulation/timing/board_clock.h"

#include <optional>

namespace nSimulation {

// Work that needs less than one part in so many of a processor is never too slow, however busy the computer is.
constexpr u64 kModestShare = 5;

class tPace {
  public:
    // The catch-up asks again and again, with the moment that it has reached. A verdict takes a quarter of a second,
    // and less after each one that is true, so that several slow tasks all end within one second.
    bool losesGround(tBoardTime reached);
    // Whether it had worked for half a second when it was last asked.
    bool isLate() const;

  private:
    struct tStretch {
        tBoardTime from;
        u64 processorTime, begin, last = begin, longestStep = 0; // in nanoseconds
    };

    std::optional<tStretch> stretch;
    u64 patience = 250'000'000, total = 0; // nanoseconds
};

}

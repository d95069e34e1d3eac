#pragma once
// A digital signal over time: the changes of a level as they came, and after them a clock, if any.

#include "simulation/timing/board_clock.h"

#include <algorithm>
#include <vector>

namespace nSimulation {

class tDigitalSignal {
  public:
    // Low for ever, until it changes.
    tDigitalSignal() = default;
    // High for the first half of each period.
    static tDigitalSignal clock(tBoardTime period, tBoardTime firstRise);

    // Forgets what was to come later.
    void change(bool isHigh, tBoardTime when);

    // Earlier moments will not be asked for any more.
    void forgetBefore(tBoardTime time); // The edges of the clock until then are kept.
    void stopClock(tBoardTime when) { end = std::min(end, when); }
    // From the moment on it is the other signal.
    void continueWith(const tDigitalSignal& other, tBoardTime when);
    // Behind a filter: the levels that last for the width, that much later. A level at time 0 has always been there.
    tDigitalSignal filtered(tBoardTime width) const;

    bool isHigh(tBoardTime time) const;
    // When the signal goes up, or down, for that many times after the moment; kNever when it does not as far as known.
    tBoardTime findEdge(bool isRising, tBoardTime after, u64 count) const;

  private:
    tBoardTime findClockEdge(bool isRising, tBoardTime after, u64 count) const;

    tBoardTime period = 0, begin = 0, end = kNever; // of the clock, which begins with a rise
    std::vector<tBoardTime> changes;                // the first one goes up; two at the same time make a pulse
};

// Signals of a test, in seconds since the board was plugged in.
tDigitalSignal highFrom(double begin);
tDigitalSignal highBetween(double begin, double end);
tDigitalSignal square(double hertz, double firstRise);

}

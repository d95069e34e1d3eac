#pragma once
// A digital signal over time: its recent changes, and those that are known in advance. Changes and rises have numbers,
// from 1 on, which stay the same when the past is forgotten. So whoever waits for an edge needs none of the past.

#include "simulation/timing/board_clock.h"

#include <vector>

namespace nSimulation {

class tDigitalSignal {
  public:
    // The signal is low for ever, until it changes.
    tDigitalSignal() = default;
    // A clock is high for the first half of each period.
    static tDigitalSignal clock(tBoardTime period, tBoardTime firstRise);

    // These three keep the past up to and including the moment, and replace what was to come later. Two changes at the
    // same moment make a pulse without width.
    void change(bool isHigh, tBoardTime when);
    // The signal becomes the other one, in whose time that moment is `otherWhen`.
    void continueWith(const tDigitalSignal& other, bool isInverted, tBoardTime when, tBoardTime otherWhen);
    // The signal gets those levels of the input that last for the width, that much later.
    void continueFiltered(const tDigitalSignal& input, tBoardTime width, tBoardTime when);

    // Earlier moments will not be asked for any more. A signal that is told so before each change stays within the
    // memory that `reserve` gives it.
    void forgetBefore(tBoardTime time);
    void reserve();

    // The counts include the moment itself. What does not come, as far as it is known, comes at kNever.
    u64 countChanges(tBoardTime time) const;
    tBoardTime findChange(u64 number) const;
    u64 countRises(tBoardTime time) const { return (countChanges(time) + 1) / 2; }
    tBoardTime findRise(u64 number) const { return findChange(2 * number - 1); }
    bool isHigh(tBoardTime time) const { return countChanges(time) % 2 != 0; }
    // When the signal goes up, or down, for that many times after the moment.
    tBoardTime findEdge(bool isRising, tBoardTime after, u64 count = 1) const;

  private:
    static constexpr u64 kEndless = u64(1) << 62;

    // One change, or those of a clock.
    struct tRun {
        u64 before; // how many changes the signal had earlier
        tBoardTime first;
        u64 count = 1;
        tBoardTime period = 0, firstHalf = 0;

        tBoardTime getTime(u64 index) const { return first + index / 2 * period + index % 2 * firstHalf; }
        u64 countUntil(tBoardTime time) const;
        tRun startingAt(u64 index) const;
    };

    u64 getTotal() const { return runs.empty() ? 0 : runs.back().before + runs.back().count; }
    // The run with that change; the first one for a change that is forgotten.
    std::vector<tRun>::const_iterator findRun(u64 number) const;
    void append(tRun run, tBoardTime first);

    std::vector<tRun> runs; // the first change of all goes up
};

// Signals of a test, in seconds since the board was plugged in.
tDigitalSignal highFrom(double begin);
tDigitalSignal highBetween(double begin, double end);
tDigitalSignal square(double hertz, double firstRise);

}

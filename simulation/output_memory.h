#pragma once
// What an analog output has put out lately. Instruments that are wired to it look up the moments that they measure.

#include "simulation/analog_output/dac.h"
#include "simulation/timing/board_clock.h"

#include <deque>
#include <memory>

namespace nSimulation {

class tOutputMemory {
  public:
    // An instrument can look back at so many updates. As many more may take place before it is its turn to look.
    static constexpr u64 kReach = 1 << 18;

    struct tState {
        tDAC dac;
        std::optional<u16> mean = {}; // the code of a waveform's mean; empty while the output has a single value
    };

    tOutputMemory(tBoardTime now, const tDAC& dac) { begin(now, {dac}); }

    // These come in the order of time.
    void update(tBoardTime when, u16 code, std::optional<u16> mean);
    void setUp(tBoardTime when, const tDAC& dac);
    // The output rests at its last value. This allocates nothing, so a run can always be stopped.
    void endWaveform(tBoardTime when);

    // Within its reach, and as it was at first before that moment.
    tState find(tBoardTime when) const;
    bool reaches(tBoardTime when, tBoardTime lookedAtFrom) const {
        return locate(lookedAtFrom).update - locate(when).update < kReach;
    }
    // Since when it plays a waveform; empty while it has a single value.
    std::optional<tBoardTime> getWaveformBegin() const { return waveformBegin; }

  private:
    static constexpr u64 kCapacity = 2 * kReach;

    // Updates with the same setup and mean, in even steps.
    struct tStretch {
        u64 first; // the number of its first update
        tBoardTime begin, period;
        tState state;
    };

    struct tPlace {
        const tStretch& stretch;
        u64 update;
    };

    tBoardTime getLastUpdate() const;
    void beginRest();
    void begin(tBoardTime when, const tState& state);
    void put(u16 code);
    tPlace locate(tBoardTime when) const;

    const std::unique_ptr<u16[]> codes{new u16[kCapacity]}; // of the updates, by their numbers
    std::deque<tStretch> stretches;
    u64 count = 0; // of all updates so far
    std::optional<tBoardTime> waveformBegin;
    std::optional<tBoardTime> restBegin; // after a waveform, until the next change makes a stretch of it
};

}

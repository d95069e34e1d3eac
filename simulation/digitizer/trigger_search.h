#pragma once
// The analog trigger of a simulated digitizer: it compares the codes of a channel with two thresholds.

#include "simulation/digitizer/signal_path.h"

#include <optional>

namespace nSimulation {

// The search looks at every sample as long as it can keep up with the clock, and else takes longer steps: a change of
// level is still found then, a short pulse may be missed. Either way a crossing is located to one count.
class tTriggerSearch {
  public:
    static bool hasMode(u32 analogTriggerModeCode);

    // Follows later changes of the thresholds.
    tTriggerSearch(const nZVHSDR4QLR100::tGroupedTriggerRecord& settings, const tSignalPath& source,
                   tCountClock countClock, u64 countsPerSample)
        : trigger(settings), path(source), clock(countClock), divisor(countsPerSample) {}

    void restart(u64 firstCount);
    // The count of the first crossing since the restart, if it has come by `lastCount`.
    std::optional<u64> find(u64 lastCount);

  private:
    static constexpr u64 kMostLooks = 1'000'000;   // in a row
    static constexpr u64 kLooksAMillisecond = 250; // in the long run

    bool isRising() const;
    bool arms(i32 code) const;
    bool fires(i32 code) const;
    i32 look(u64 count) const { return path.getCode(trigger.triggerSourceCode, count); }
    u64 locate(u64 before, u64 after) const;

    const nZVHSDR4QLR100::tGroupedTriggerRecord& trigger;
    const tSignalPath& path;
    const tCountClock clock;
    const u64 divisor;
    u64 previous = 0, next = 0; // counts of the last look and of the coming one
    bool isArmed = false;
    std::optional<u64> found;
    u64 looksLeft = 0, grantedUntil = 0;
};

}

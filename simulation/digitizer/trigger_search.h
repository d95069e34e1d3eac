#pragma once
// The analog trigger of a simulated digitizer: it compares the codes of a channel with two thresholds.

#include "simulation/digitizer/signal_path.h"

#include <optional>

namespace nSimulation {

// The search looks at each of the first million samples, and later in steps that grow with the time for which it has
// waited, so its cost grows only with the logarithm of that time. A change of level is always found, and located to one
// count; a pulse that is shorter than two steps may be missed. When it looks does not depend on who asks for the
// result.
class tTriggerSearch {
  public:
    static bool hasMode(u32 analogTriggerModeCode);

    // Follows later changes of the thresholds.
    tTriggerSearch(const nZVHSDR4QLR100::tGroupedTriggerRecord& settings, const tSignalPath& source,
                   u64 countsPerSample)
        : trigger(settings), path(source), divisor(countsPerSample) {}

    void restart(u64 firstCount);
    // The count of the first crossing since the restart, if it has come by `lastCount`.
    std::optional<u64> find(u64 lastCount);

  private:
    static constexpr u64 kEachSeen = 1'000'000; // samples

    bool isRising() const;
    bool arms(i32 code) const;
    bool fires(i32 code) const;
    i32 look(u64 count) const { return path.getCode(trigger.triggerSourceCode, count); }
    u64 locate(u64 before, u64 after) const;
    u64 getNextLook() const;

    const nZVHSDR4QLR100::tGroupedTriggerRecord& trigger;
    const tSignalPath& path;
    const u64 divisor;
    u64 first = 0, previous = 0, next = 0; // counts of the first look, of the last one and of the coming one
    bool isArmed = false;
    std::optional<u64> found;
};

}

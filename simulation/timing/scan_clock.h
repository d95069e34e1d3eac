#pragma once
// When the hardware takes scans: it goes by the clocks, the triggers and the numbers that a task was programmed with.

#include "simulation/routing/terminals.h"

#include <span>

namespace nSimulation {

struct tScanTiming {
    tTap sampleClock, convertClock; // where they come from; a timebase is divided
    u64 sampleDivisor = 1, convertDivisor = 1;
    u64 startDelay = 0, convertDelay = 1; // in ticks of the same sources
    u32 conversions = 1;                  // in a scan
    tTap startTrigger, referenceTrigger, pauseTrigger;
    u64 pretriggerScans = 0;
    u64 totalScans = 0; // 0 for no end
};

class tScanClock {
  public:
    tScanClock(const tTerminals& signals, tScanTiming programmed, tBoardTime now);

    // Takes the place of a start trigger that comes from software.
    void start(tBoardTime now);

    // The moments of the conversions of the next scan; empty when it is not complete by then.
    std::span<const tBoardTime> next(tBoardTime until);
    // Those of them that are done, when `next` has found the scan incomplete.
    std::span<const tBoardTime> getBegun() const { return std::span(conversions).first(begun); }
    // Of the start trigger and of the last sample clock; kNever before the start.
    tBoardTime getStartTime() const { return startTime; }
    tBoardTime getSampleTime() const { return last; }
    // The earliest moment in which there can be another one, as far as it is known.
    tBoardTime getNextTime() const;

    // Whether the reference trigger came before the last scan, for the first time.
    bool takeTrigger();
    bool awaitsTrigger() const { return !timing.referenceTrigger.source.empty() && !isTriggered; }

    bool isFinished() const { return !awaitsTrigger() && timing.totalScans != 0 && scans == timing.totalScans; }
    // A sample clock came before the conversions of the last scan were done. There are no more scans.
    bool hasOverrun() const { return isOverrun; }

  private:
    void begin(tBoardTime until);
    tBoardTime findSample() const;
    void convert(tBoardTime from);
    void noticeTrigger(tBoardTime until);

    const tTerminals& terminals;
    const tScanTiming timing;
    const tBoardTime armed;
    tBoardTime softwareStart = kNever;
    tBoardTime last = 0; // the last sample clock, or the start
    tBoardTime startTime = kNever;
    bool isFirst = true;
    u64 scans = 0; // those that count for the total, and before the trigger all
    tBoardTime triggerFrom = kNever;
    bool isTriggered = false, hasNewTrigger = false, isOverrun = false;
    std::vector<tBoardTime> conversions;
    std::size_t begun = 0;
};

}

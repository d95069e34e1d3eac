#pragma once
// When the hardware takes scans: it goes by the clocks, the triggers and the numbers that a task was programmed with.

#include "simulation/timing/sample_clock.h"

namespace nSimulation {

struct tScanTiming {
    tSampleTiming samples;
    tEdgeSource convertClock;
    u64 convertDivisor = 1, convertDelay = 1; // in ticks of a timebase; an external clock has neither
    u32 conversions = 1;                      // in a scan
    const tDigitalSignal* referenceTrigger = nullptr;
    u64 pretriggerScans = 0;
    u64 totalScans = 0; // 0 for no end
};

class tScanClock {
  public:
    // A triggered sample is the first one after the reference trigger.
    enum class tEvent { none, start, sample, triggeredSample, conversion, lastConversion };

    tScanClock(const tScanTiming& programmed, tBoardTime now);
    // This takes the place of a start trigger, if it has none.
    void start(tBoardTime now) { samples.start(now); }

    tBoardTime getNextTime() const { return isSampleNext() ? samples.getNextTime() : conversions.getTime(); }
    // Whether that moment is certain, whatever signals do.
    bool runsOnOwnTimebase() const { return samples.runsOnOwnTimebase() && !timing.convertClock.signal; }
    // Whether it may still wait for a signal other than its clocks.
    bool needsTriggers() const { return samples.needsTriggers() || awaitsTrigger; }
    // Goes past the next event, as tSampleClock does.
    tEvent take(tBoardTime when, tBoardTime until) {
        return isSampleNext() ? takeSample(when, until) : takeConversion(when);
    }

    // Between two scans: at least so many will be complete before the moment, and come before the reference trigger if
    // that is still awaited. Some of them, but not all, may be skipped.
    u64 countComingScans(tBoardTime moment, tBoardTime until) const;
    void skip(u64 count) { samples.skip(count), scans += count; }

    bool isFinished() const { return !awaitsTrigger && timing.totalScans != 0 && scans == timing.totalScans; }
    // A sample clock came before the conversions of the last scan were done. After the last scan of all it may.
    bool hasOverrun() const { return isOverrun && !isFinished(); }

  private:
    // Sample clocks are looked at during a scan, too, since they may be paused. One that is too early is enough.
    bool isSampleNext() const {
        return conversionsLeft == 0 || (!isOverrun && samples.getNextTime() <= conversions.getTime());
    }
    tEvent takeSample(tBoardTime when, tBoardTime until);
    tEvent takeConversion(tBoardTime when);

    const tScanTiming timing;
    tSampleClock samples;
    tEdgeCounter conversions, referenceTrigger;
    u32 conversionsLeft = 0; // of the scan that has begun
    u64 scans = 0;           // those that count for the total, and before the trigger all
    bool awaitsTrigger, isOverrun = false;
};

}

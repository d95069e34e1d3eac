#include "simulation/analog_output/update_clock.h"

#include "simulation/analog_input/scan_timing.h"

namespace nSimulation {

tUpdateClock::tUpdateClock(tTerminals& signals, const tUpdateTiming& timing, tBoardTime now)
    : terminals(signals), startTrigger(findTrigger(signals, u"ao/StartTrigger")),
      pauseTrigger(findPauseTrigger(signals, u"ao/PauseTrigger")),
      isDivided(findClock(signals, u"ao/SampleClock", u"ao/SampleClockTimebase", source)), divisor(timing.divisor),
      ticks(std::max(1u, timing.startDelay)), last(now) {}

tBoardTime tUpdateClock::next(tBoardTime until) {
    if (!hasStarted) {
        const tBoardTime start = startTrigger.source.empty() ? last : terminals.findEdge(startTrigger, last);
        if (start > until) return kNever;
        hasStarted = true;
        startTrigger = {};
        terminals.publish(kAOStartTrigger, last = start);
    }
    for (;;) {
        const tBoardTime edge = terminals.findEdge(source, last, isDivided ? ticks : 1);
        if (edge >= until) return kNever; // signals may change at that very moment
        last = edge;
        ticks = divisor;
        if (terminals.isHigh(pauseTrigger, edge)) return edge;
    }
}

}

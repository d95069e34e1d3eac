#pragma once
// The digital terminals and signals of a simulated board by their names, and how a test drives and observes them.

#include "framework/status/report.h"
#include "framework/values/case_insensitive_string.h"
#include "simulation/routing/node.h"

#include <map>

namespace nSimulation {

constexpr tBoardTime kUsualTick = 50'000; // of the board's timebase

// Signals that the board makes itself. All but the last two are pulses without width.
constexpr std::u16string_view kAISampleClock = u"ai/SampleClock", kAIConvertClock = u"ai/ConvertClock",
                              kAIStartTrigger = u"ai/StartTrigger", kAOSampleClock = u"ao/SampleClock",
                              kAOStartTrigger = u"ao/StartTrigger", kChangeDetectionEvent = u"ChangeDetectionEvent",
                              kAnalogComparisonEvent = u"AnalogComparisonEvent", kFrequencyOutput = u"FrequencyOutput";

// The period of one of the board's timebases; 0 for any other signal.
tBoardTime getTimebaseTick(std::u16string_view signal);

// A place at which a signal is observed: a terminal by its name, or the end of a route.
struct tTap {
    std::u16string source; // the terminal, or where the route begins; empty when there is no route
    bool isInverted = false;
    const tNode* end = nullptr; // of the route
};

// The report for a terminal that is wanted for one signal while it has another one.
inline tReport aboutTakenTerminal(std::u16string_view name) {
    return because(u"A terminal has one signal at a time, and this one is in use").add(tReportKey::terminal, name);
}

class tTerminals {
  public:
    explicit tTerminals(tScheduler& computer);

    // What comes in from outside, as at "TXF0", from now on: a signal that is known in advance, or a level. Any thread
    // may call these, and the three that observe.
    void drive(const std::u16string& terminal, const tDigitalSignal& signal);
    // The times of these signals count from the present moment, so none of their edges is missed on a running clock.
    void driveFromNow(const std::map<std::u16string, tDigitalSignal>& wanted);
    void setLevel(const std::u16string& terminal, bool isHigh);
    void pulse(const std::u16string& terminal);
    // From now on a level counts when it has lasted that long; 0 removes the filter.
    void setFilter(std::u16string_view terminal, tBoardTime width);

    // What a route brings to the terminal.
    tTap follow(std::u16string_view terminal) const;
    // These two know the present, the last few changes, and what is known in advance.
    bool isHigh(const tTap& tap, tBoardTime time) const;
    // The active edge that comes that many times after the moment.
    tBoardTime findEdge(const tTap& tap, tBoardTime after, u64 count = 1) const;

    // The nodes at which routes end and begin, for callers that hold the lock of the subsystems. They are created on
    // first request and stay. A name has two only if the board makes that signal: "ai/SampleClock" is what the analog
    // input listens to, and also the pulses that it passes on.
    tNode& getDestination(std::u16string_view name);
    tNode& getSource(std::u16string_view name);

    const tBoardClock clock;
    mutable tSubsystems subsystems;

  private:
    using tNodes = std::map<tCaseInsensitiveBasicString, tNode, std::less<>>;

    tNode& findOrCreate(tNodes& among, std::u16string_view name);
    const tDigitalSignal& findSignal(const tTap& tap) const;

    tNodes ownSignals, nodes;
};

}

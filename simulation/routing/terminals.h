#pragma once
// The digital terminals of a simulated board: signals that come from outside or from the board itself, and what the
// routes make of them.

#include "simulation/routing/digital_signal.h"
#include "simulation/routing/router.h"
#include "simulation/timing/subsystems.h"

#include <functional>

namespace nSimulation {

constexpr tBoardTime kUsualTick = 50'000; // of the board's timebase

// Signals that the board makes itself, and that routes pass on as they are.
constexpr std::u16string_view kAISampleClock = u"ai/SampleClock", kAIStartTrigger = u"ai/StartTrigger",
                              kAOSampleClock = u"ao/SampleClock", kAOStartTrigger = u"ao/StartTrigger",
                              kChangeDetectionEvent = u"ChangeDetectionEvent";
// Its generator drives the terminals that it is routed to, so it reaches routes that begin there and are older.
constexpr std::u16string_view kFrequencyOutput = u"FrequencyOutput";

class tTerminals;

// A signal as it arrives at the end of a route.
struct tTap {
    std::u16string source; // where the route begins; empty when there is none
    bool isInverted = false;
    tBoardTime tick = 0; // the period of a timebase, which has an edge whenever one is needed

    // Of a source on another board: its terminals, and how far its time is ahead.
    tTerminals* remote = nullptr;
    i64 remoteLead = 0;
    // Of a signal that a board makes: the last moment that was asked for. What lies before it need not be kept.
    std::shared_ptr<tBoardTime> position = {};

    bool isTimebase() const { return tick != 0; }
};

// Can be used from any thread; only routes have to stay as they are during `follow`.
class tTerminals {
  public:
    explicit tTerminals(const tRouter& routes) : router(routes) {}

    // What comes in from outside, as "TXF0": a signal that is known in advance, or what happens now.
    void drive(const std::u16string& terminal, tDigitalSignal signal);
    // No subsystem sees some of them without the others.
    void driveTogether(const std::map<std::u16string, tDigitalSignal>& wanted);
    void setLevel(const std::u16string& terminal, bool isHigh);
    void pulse(const std::u16string& terminal);
    // A clock that drives the terminal goes low now, and stays so.
    void stopClock(std::u16string_view terminal);

    // From now on a level reaches the routes when it has lasted that long; 0 removes the filter.
    void setFilter(std::u16string_view terminal, tBoardTime width);

    // Back from the end of a route to its beginning, or to a terminal at which to stop.
    tTap follow(const std::u16string& terminal, std::u16string_view stop = {}) const;

    bool isHigh(const tTap& tap, tBoardTime time) const;
    // The active edge that comes that many times after the moment.
    tBoardTime findEdge(const tTap& tap, tBoardTime after, u64 count = 1) const;

    // The board's own signals, at any time of their choice.
    void change(const std::u16string& terminal, bool isHigh, tBoardTime when);
    // A port drives the terminal, whatever comes from outside, until it is released.
    void putOut(std::u16string_view terminal, bool isHigh, tBoardTime when, bool keepsPast);
    void release(std::u16string_view terminal);
    // A pulse of a signal that the board makes; kept only until all who have followed a route to it are past it.
    void publish(std::u16string_view signal, tBoardTime when);

    mutable tBoardClock clock;
    mutable tSubsystems subsystems{clock}; // they catch up before a signal changes
    // The terminals of another board of the computer; null for the board's own GUID.
    std::function<tTerminals*(const nZVORB100::tGUID&)> findOther = [](const nZVORB100::tGUID&) { return nullptr; };

  private:
    struct tFilter {
        tBoardTime width;
        tDigitalSignal input; // what passes is among the signals
    };

    // Changes what comes in at a terminal, from that moment on.
    template <class Change> void changeInput(std::u16string_view terminal, tBoardTime when, Change change);
    // The same for the level at the terminal itself, with the lock held.
    template <class Change> void changeLevel(std::u16string_view terminal, tBoardTime when, Change change);
    const tDigitalSignal* find(const tTap& tap) const;
    void subscribe(tTap& tap) const;
    const tTerminals& catchUpWith(const tTap& tap) const;

    const tRouter& router;
    mutable std::mutex lock;
    mutable std::map<tCaseInsensitiveBasicString, tDigitalSignal, std::less<>> signals;
    std::map<tCaseInsensitiveBasicString, tFilter, std::less<>> filters;
    std::map<tCaseInsensitiveBasicString, tDigitalSignal, std::less<>> outside; // of terminals that a port drives
    mutable std::map<tCaseInsensitiveBasicString, std::vector<std::weak_ptr<tBoardTime>>, std::less<>> listeners;
};

}

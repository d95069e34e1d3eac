#pragma once
// The parts of a simulated board that work by themselves while time passes, and how they keep up with each other.
//
// Nothing happens between two looks at the board. Whoever looks, or is about to change something, calls `catchUp`, and
// each running subsystem does what is due. One that asks for a signal or for an output's value first lets the others
// get as far as itself, so the order in which they were added does not matter.

#include "simulation/timing/board_clock.h"

#include <atomic>
#include <mutex>
#include <vector>

namespace nSimulation {

// Both are called with the lock of the subsystems held.
class iSubsystem {
  public:
    // Whether time can make it do anything.
    virtual bool isRunning() const = 0;
    // Does what is due by that moment, as far as the signals are known. It is called again with the same moment when
    // one of them has changed.
    virtual void advance(tBoardTime until) = 0;

  protected:
    ~iSubsystem() = default;
};

// Can be used from any thread.
class tSubsystems {
  public:
    // While several run, none gets further ahead of the others than this.
    static constexpr tBoardTime kLongestLead = 1'000'000'000;

    explicit tSubsystems(tBoardClock& boardClock) : clock(boardClock) {}

    // When the board is plugged in; the subsystem lives as long as the board.
    void add(iSubsystem& subsystem);

    // Lets all of them do what is due by now.
    void catchUp();
    // The same for another board, which must not wait: does nothing while another thread is at work here.
    void tryCatchUp();
    // Within a catch-up, lets those that are not at work get as far as the one that asks; else does nothing.
    void letOthersCatchUp();
    // Within a catch-up: whether another one may ask for a moment that the caller has passed.
    bool doSeveralRun() const { return severalRun; }
    // A signal has changed, which one of them may wait for.
    void noteChange() { ++changes; }

    // Guards the state of all subsystems. It is taken after the board's lock, and before all others.
    std::recursive_mutex lock;

  private:
    struct tEntry {
        iSubsystem* subsystem;
        bool isAtWork = false;
        tBoardTime reached = kNever;
        u64 seenChanges = 0;
    };

    bool advanceOnce();

    tBoardClock& clock;
    std::vector<tEntry> entries;
    tBoardTime reached = 0;
    bool isCatchingUp = false;
    std::atomic<bool> severalRun = false;
    std::atomic<u64> changes = 0;
};

}

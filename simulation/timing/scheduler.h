#pragma once
// Runs the subsystems of all boards of a simulated computer, one event after the other in the order of time.
//
// Nothing happens between two accesses. Whoever looks at a board, or is about to change something, catches up first.
// So nothing is ever changed in the past, and a subsystem finds every signal and voltage as it is at its own event.

#include "simulation/timing/board_clock.h"

#include <mutex>
#include <optional>
#include <vector>

namespace nSimulation {

// A part of a board that works by itself while time passes. It is called with the scheduler's lock held, and all times
// are those of its board.
class iSubsystem {
  public:
    // Events of the same moment take place in this order, so that inputs see what outputs have done.
    enum class tKind { comparator, analogOutput, digitalOutput, changeDetection, analogInput, digitalInput, digitizer };

    // Whether time can make it do anything.
    virtual bool isRunning() const = 0;
    // The moment of its next event, as far as the signals are known; kNever when there is none.
    virtual tBoardTime getNextTime() const { return kNever; }
    // Carries out that event. No other subsystem changes or needs anything before `until`, so it may take later events
    // with it if they change no signal.
    virtual void act(tBoardTime /*when*/, tBoardTime /*until*/) {}
    // Whether others have to stop for its events: it changes signals then, or looks at a voltage.
    virtual bool stopsOthers() const { return true; }
    // Whether each update of the board's analog outputs can make it change a signal.
    virtual bool needsEachUpdate() const { return false; }
    // All events before that moment have taken place. The subsystem does the work for which no other one waits, and
    // does not ask for earlier levels or edges again.
    virtual void advance(tBoardTime /*until*/) {}
    // Whether samples of its task were overwritten or dropped, which the task has to report anyway.
    virtual bool hasLostSamples() const { return false; }
    // It cannot keep up with the computer's own clock, and ends its run with kSamplesLost.
    virtual void giveUp() {}
    // An exception has interrupted its work, after which the samples of most runs would be out of place.
    virtual void breakOff() { giveUp(); }

  protected:
    ~iSubsystem() = default;
};

// The scheduler's times are those of the computer. Boards reach it through their tSubsystems, with the lock held.
class tScheduler {
  public:
    // The subsystems advance after so many events, which bounds what signals and outputs have to remember.
    static constexpr int kEventsBetweenAdvances = 256;

    void add(iSubsystem& subsystem, iSubsystem::tKind kind, const tBoardClock& board);
    void remove(const iSubsystem& subsystem);

    // Carries out the events before the present moment. Within an event it does nothing.
    void catchUp();
    // Lets all running subsystems advance to the moment, before which no event is left.
    void advance(tBoardTime until);
    // The subsystem of that kind that takes part in this catch-up; null when the board has none.
    iSubsystem* findRunning(iSubsystem::tKind kind, const tBoardClock& board) const;

    // The moment of the last event or catch-up, and the one at which this catch-up ends.
    tBoardTime getReached() const { return reached; }
    tBoardTime getTarget() const { return target; }
    // No subsystem needs what a signal did before this moment.
    tBoardTime getHorizon() const { return horizon; }

    tComputerClock clock;
    // Guards the subsystems and the terminals of all boards. It is taken after the lock of a board, and before all
    // others, that of the computer included.
    std::recursive_mutex lock;

  private:
    struct tEntry {
        iSubsystem* subsystem;
        iSubsystem::tKind kind;
        const tBoardClock* board;
        u64 cost = 0; // in nanoseconds, while it is measured
    };

    bool takeTurns();
    template <class Work> void run(tEntry& entry, Work work);
    void endCostliest();
    void endThoseWithLosses();

    std::vector<tEntry> entries, running; // by their kinds
    tBoardTime reached = 0, target = 0, horizon = 0;
    std::optional<u64> totalCost; // of all entries, while it is measured
    bool isCatchingUp = false;
};

}

#pragma once
// The part of a simulated board's ports that works by itself: clocked output, change detection and clocked input. They
// take their edges in the order of time, so each sees what the others have done, and time between edges costs nothing.

#include "simulation/digital/port_lines.h"

namespace nSimulation {

class iEdgeFollower {
  public:
    // The edge after the last one that it took; kNever when none is known, or it has ended.
    virtual tBoardTime findEdge() const = 0;
    virtual void take(tBoardTime edge) = 0;

  protected:
    ~iEdgeFollower() = default;
};

class tDigitalEngine final : iSubsystem {
  public:
    // In the order in which they act at the same moment.
    enum tUnit : u32 { clockedOutput, changeDetection, clockedInput };

    tDigitalEngine(const nBoards::tDigital& digital, tTerminals& signals);

    // Both with the lock of the subsystems held. One that stops takes the edges that are due first.
    void start(tUnit unit, iEdgeFollower& follower) { followers[unit] = &follower; }
    void stop(tUnit unit, const iEdgeFollower& follower);

    tTerminals& terminals;
    tPortLines lines;

  private:
    bool isRunning() const override;
    void advance(tBoardTime until) override;

    std::array<iEdgeFollower*, 3> followers{};
};

}

#pragma once
// The ports of a simulated board, and the three units that work on port 0 by themselves: clocked output, change
// detection and clocked input.

#include "simulation/digital/port_lines.h"

#include <array>

namespace nSimulation {

// The engine is used with the lock of the subsystems held.
class tDigitalEngine {
  public:
    enum tUnit : u32 { clockedOutput, changeDetection, clockedInput };

    tDigitalEngine(const nBoards::tDigital& digital, tTerminals& signals)
        : terminals(signals), lines(digital, signals) {}

    // The unit runs from the moment that it gets back, and looks at those lines of port 0.
    tBoardTime start(tUnit unit, iSubsystem& subsystem, u32 sampledLines);
    // It takes the edges that are due first. Nothing happens unless the subsystem runs.
    void stop(tUnit unit, const iSubsystem& subsystem);
    // Whether anybody would notice the single updates of those lines.
    bool isObserved(u32 mask) const;

    tTerminals& terminals;
    tPortLines lines;

  private:
    struct tRun {
        const iSubsystem* subsystem = nullptr;
        u32 sampledLines = 0;
    };

    std::array<tRun, 3> runs{};
};

}

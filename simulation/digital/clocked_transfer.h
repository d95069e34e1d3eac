#pragma once
// One run of clocked input or output on port 0: at each active edge of its sample clock a sample goes from the lines
// into a buffer, or the other way round. The buffer is that of the task, or the board's FIFO.

#include "framework/streaming/scan_buffer.h"
#include "simulation/digital/digital_engine.h"

namespace nSimulation {

struct tClockedProgram {
    bool isOutput = false;
    u32 lineMask = 0;
    std::shared_ptr<tScanBuffer> buffer = {};
    u64 totalSamples = 0;           // 0 for no end
    bool awaitsFirstSample = false; // of output: an empty buffer is no underflow until there was one
};

// Begins when it is made, and ends with its buffer, or when it goes. Both with the lock of the subsystems held.
class tClockedTransfer final : iEdgeFollower {
  public:
    tClockedTransfer(tDigitalEngine& ports, tClockedProgram wanted, tTap sampleClock);
    ~tClockedTransfer();
    tClockedTransfer(const tClockedTransfer&) = delete;
    tClockedTransfer& operator=(const tClockedTransfer&) = delete;

  private:
    tBoardTime findEdge() const override { return isOver ? kNever : engine.terminals.findEdge(clock, last); }
    void take(tBoardTime edge) override;
    bool sample();
    bool update();
    void finish(i32 failure);
    tDigitalEngine::tUnit getUnit() const {
        return program.isOutput ? tDigitalEngine::clockedOutput : tDigitalEngine::clockedInput;
    }

    tDigitalEngine& engine;
    const tClockedProgram program;
    const tTap clock;
    tBoardTime last; // edge, or the start
    u64 samples = 0;
    u32 levels = 0; // of the last update
    bool isOver = false;
};

// A moment of a board on the clock of the computer.
tFixedTime toTimestamp(tBoardClock& clock, tBoardTime moment);

}

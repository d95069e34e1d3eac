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

// The run begins when the object is made, and ends with its buffer or when the object goes. Both need the lock of the
// subsystems. An input takes all samples up to the next change of a line at once, and leaves out those that it would
// overwrite before anybody can read them. An output that nobody observes has no events, and only shows its last update.
class tClockedTransfer final : iSubsystem {
  public:
    tClockedTransfer(tDigitalEngine& ports, tClockedProgram wanted, const tDigitalSignal& sampleClock);
    ~tClockedTransfer();
    tClockedTransfer(const tClockedTransfer&) = delete;
    tClockedTransfer& operator=(const tClockedTransfer&) = delete;

  private:
    bool isRunning() const override { return !isOver; }
    tBoardTime getNextTime() const override;
    void act(tBoardTime when, tBoardTime until) override;
    bool stopsOthers() const override { return program.isOutput; } // an input can look back
    void advance(tBoardTime until) override;
    bool hasLostSamples() const override { return program.buffer->hasLostScans(); }
    void giveUp() override;

    u64 countEdgesBefore(tBoardTime time) const;
    void sample(tBoardTime when, tBoardTime until);
    void update(u64 edges);
    u64 limitToTotal(u64 edges) const;
    void account(u64 wanted, u64 done);
    void finish(i32 failure);
    tDigitalEngine::tUnit getUnit() const {
        return program.isOutput ? tDigitalEngine::clockedOutput : tDigitalEngine::clockedInput;
    }

    tDigitalEngine& engine;
    const tClockedProgram program;
    const tDigitalSignal& clock;
    u64 lastRise; // the number of the last edge that it took, or that came before the start
    u64 samples = 0;
    u32 levels = 0; // of the last update
    bool isOver = false;
};

}

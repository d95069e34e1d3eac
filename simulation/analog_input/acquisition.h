#pragma once
// A clocked acquisition on a simulated board: it takes the scans that are due and puts them where the task reads them,
// in its buffer or in the board's FIFO.

#include "framework/streaming/scan_buffer.h"
#include "simulation/analog_input/converter.h"
#include "simulation/timing/scan_clock.h"

namespace nSimulation {

class tAcquisition {
  public:
    // Without a buffer it is the FIFO.
    tAcquisition(tConverter& inputs, tTerminals& signals, tScanTiming timing, std::shared_ptr<tScanBuffer> task,
                 tBoardTime now);

    void start(tBoardTime now) { clock.start(now); }
    void advance(tBoardTime now);
    // No more scans come, so readers stop waiting.
    void stop() { finish(0); }

    // All scans of a finite acquisition were taken.
    bool isComplete() const { return clock.isFinished(); }
    bool hasOverrun() const { return clock.hasOverrun(); }

    tBoardTime getNextTime() const { return clock.getNextTime(); }
    u64 getScanCount() const { return scans; }

  private:
    void finish(i32 failure);
    void flush();

    tConverter& converter;
    tTerminals& terminals;
    tScanClock clock;
    const std::shared_ptr<tScanBuffer> buffer;
    u64 scans = 0;
    bool hasStarted = false, isOver = false;
    std::vector<i32> codes; // not in the buffer yet
};

}

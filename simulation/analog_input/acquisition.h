#pragma once
// A clocked acquisition on a simulated board: it takes the scans that are due and puts them where the task reads them,
// in its buffer or in the board's FIFO.

#include "framework/streaming/scan_buffer.h"
#include "simulation/analog_input/converter.h"
#include "simulation/timing/scan_clock.h"

namespace nSimulation {

class tAcquisition {
  public:
    // Without a buffer the samples go to the FIFO.
    tAcquisition(tConverter& inputs, tTerminals& signals, const tScanTiming& timing, std::shared_ptr<tScanBuffer> task,
                 tBoardTime now);

    void start(tBoardTime now) { clock.start(now); }
    tBoardTime getNextTime() const { return end ? kNever : clock.getNextTime(); }
    bool runsOnOwnTimebase() const { return clock.runsOnOwnTimebase(); }
    bool needsTriggers() const { return clock.needsTriggers(); }
    void act(tBoardTime when, tBoardTime until);
    // The buffer gets the scans that are complete.
    void flush();
    // No more scans come, so readers stop waiting. The failure is 0 when all is well.
    void finish(i32 failure);

    // Empty while it runs; then 0, or the failure that has ended it.
    std::optional<i32> getEnd() const { return end; }
    bool hasLostSamples() const;
    u64 getScanCount() const { return scans; }

  private:
    void convert(tBoardTime when);
    void completeScan(tBoardTime until);
    void skipOverwrittenScans(tBoardTime until);

    tConverter& converter;
    const tSubsystems& subsystems;
    tNode &startTrigger, &sampleClock, &convertClock; // as it passes them on
    tScanClock clock;
    const std::shared_ptr<tScanBuffer> buffer;
    u64 scans = 0;
    bool hasConverted = false;
    std::optional<i32> end;
    std::vector<i32> codes;        // not in the buffer yet
    std::size_t completeCodes = 0; // the others are of the scan that has begun
};

}

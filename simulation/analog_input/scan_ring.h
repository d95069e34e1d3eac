#pragma once
// The shared memory in which the kernel side leaves complete scans for a task to take.

#include "plugin/settings/fields/ai_listeners.h"
#include "plugin/settings/fields/ai_transfer.h"
#include "simulation/analog_input/converter.h"

#include <atomic>

namespace nSimulation {

class tScanRing {
  public:
    tScanRing(const nZVQLR100::tAIImmediateTransferFields& task, u32 channels);

    u64 getAddress() const { return reinterpret_cast<u64>(memory.data()); }
    void setEvent(u64 handle) { event = handle; }

    // Takes the converter's samples, one scan to a record. A reader that lets the ring fill up gets an overflow after
    // the scans that it holds, and no later scan.
    void fill(tConverter& converter);
    // No more scans come: the reader gets this code after the last one. The first code holds.
    void finish(i32 code);
    bool hasFailed() { return getHead().hasFailed != 0; }
    // Empties the ring for the next run.
    void clear();

  private:
    static constexpr u32 kRecords = 64;
    static constexpr u32 kHeadWords = sizeof(nZVQLR100::tAIRing) / sizeof(u32);

    nZVQLR100::tAIRing& getHead() { return *reinterpret_cast<nZVQLR100::tAIRing*>(memory.data()); }

    const u32 bytesPerScan, sampleBytes;
    std::vector<u32> memory, record;
    u32 next = 0;
    std::atomic<u64> event = 0;
};

}

#pragma once
// The streams by which a task reads and writes the FIFO of a simulated board's ports.

#include "framework/streaming/scan_buffer.h"
#include "framework/streaming/stream.h"
#include "simulation/computer.h"

namespace nSimulation {

// What a stream needs to wait for the FIFO. While the flag is set, a wait ends with kAborted.
struct tFIFOWait {
    tComputer& computer;
    const std::atomic<bool>& isAborted;
};

class tFIFOReader final : public nZVMSRL100::iInputStream {
  public:
    // The interval is 0 when it is not known.
    tFIFOReader(tFIFOWait how, std::shared_ptr<tScanBuffer> samples, const tFixedTime& sampleInterval)
        : wait(how), fifo(std::move(samples)), interval(sampleInterval) {}

    // After the last sample comes kSamplesLost when the FIFO has overflowed, else kReadBeyondEnd.
    u32 read(u32 reads, u32 timeout, std::span<u8> buffer, nZVMSRL100::iReadCallbacks* callbacks,
             tStatus2& status) override;
    u32 getBufferedCount(tStatus2& status) override;
    u64 getPosition() override { return fifo->getPosition(); }
    void restart() override { fifo->clear(); }

  private:
    const tFIFOWait wait;
    const std::shared_ptr<tScanBuffer> fifo;
    const tFixedTime interval;
};

class tFIFOWriter final : public nZVMSRL100::iOutputStream {
  public:
    tFIFOWriter(tFIFOWait how, std::shared_ptr<tScanBuffer> samples, u32 depth)
        : wait(how), fifo(std::move(samples)), capacity(depth) {}

    // Before the start it takes as many as fit (kValueNotAllowed). After an underflow comes kSamplesLost, after the
    // end kReadBeyondEnd.
    u32 write(u32 writes, u32 timeout, std::span<const u8> values, tStatus2& status) override;
    u32 getBufferedCount(tStatus2& status) override;
    void waitUntilDone(u32 timeout, tStatus2& status) override;

    std::atomic<bool> isRunning = false;

  private:
    const tFIFOWait wait;
    const std::shared_ptr<tScanBuffer> fifo;
    const u32 capacity;
};

}

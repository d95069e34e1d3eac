#pragma once
// Writes without a buffer on the kernel side: at once, all channels together, or one scan on each sample clock.

#include "framework/streaming/stream.h"
#include "simulation/analog_output/output_task.h"

namespace nSimulation {

class tAOWriter final : public nZVORB100::tInterface<tAOWriter, nZVMSRL100::iOutputStream> {
  public:
    explicit tAOWriter(tOutputTask& owner) : task(owner) {}

    // A scan waits until the sample clock has taken the one before. Before the start the DACs hold one, which the
    // next write replaces; more give kNeedsBuffer.
    u32 write(u32 writes, u32 timeout, std::span<const u8> values, tStatus2& status) override;
    u32 getBufferedCount(tStatus2& status) override;
    void waitUntilDone(u32 timeout, tStatus2& status) override;

    std::vector<u32> dacPrimitives; // in the order of a scan
    bool isSimultaneous = false;

  private:
    tOutputEngine* getEngine(tStatus2& status) const;

    tOutputTask& task;
    std::vector<u32> channels;
};

}

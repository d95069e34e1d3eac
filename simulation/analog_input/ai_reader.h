#pragma once
// Reads on demand on the kernel side, for tasks whose board the other side does not reach.

#include "framework/platform/timeout.h"
#include "framework/streaming/stream.h"
#include "simulation/board.h"

namespace nSimulation {

class tAIReader final : public nZVORB100::tInterface<tAIReader, nZVMSRL100::iInputStream> {
  public:
    tAIReader(tBoard& owner, const nZVQLR100::tAIImmediateTransferFields& task, const std::atomic<bool>& abortFlag)
        : board(owner), settings(task), isAborted(abortFlag) {}

    u32 read(u32 reads, u32 timeout, std::span<u8> buffer, nZVMSRL100::iReadCallbacks* callbacks,
             tStatus2& status) override;
    u32 getBufferedCount(tStatus2& status) override;
    u64 getPosition() override { return position; }
    void restart() override;

  private:
    bool takeScan(u8* place, const tTimeout& limit, tStatus2& status);
    bool waitForSample(const tTimeout& limit, tStatus2& status);

    tBoard& board;
    const nZVQLR100::tAIImmediateTransferFields settings;
    const std::atomic<bool>& isAborted;
    std::vector<u32> scan; // the samples so far, which the next read completes after a timeout
    u64 position = 0, readsDone = 0;
    struct tTimedScan {
        u64 number;
        tFixedTime time;
    };
    std::optional<tTimedScan> timed; // the scan from which the others get their time; none before the first read
};

}

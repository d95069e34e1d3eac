#pragma once
// Reads samples one scan at a time, straight from the board's FIFO. When a task starts, the kernel side says how to
// read.

#include "framework/attributes/catalogue/common_values.h"
#include "framework/platform/timeout.h"
#include "framework/runtime/kernel_socket.h"
#include "plugin/hardware/analog_input/device_fifo.h"
#include "plugin/hardware/analog_input/timing_controller.h"
#include "plugin/settings/fields/ai_listeners.h"
#include "plugin/settings/fields/ai_transfer.h"

#include <atomic>
#include <optional>
#include <span>
#include <vector>

namespace nZVQLP100 {

class tAIImmediateTransferPrimitive {
  public:
    tAIImmediateTransferPrimitive(const nZVORB100::tGUID& device, iBus& place,
                                  tTarskAITimingControllerPrimitive& controller, tAIDeviceFIFOPrimitive& samples)
        : deviceGUID(device), bus(place), timing(controller), fifo(samples) {}

    // Asks the kernel side how to read.
    void prepare(tStatus2& status);
    // From here on reads begin anew, whatever ended the last ones.
    void commit();
    // How many scans were read or passed over since the commit.
    u64 getPosition() const { return scansTaken; }
    // When the last complete read on a clock ended.
    const tFixedTime& getLastTime() const { return lastTime; }

    // Gives the number of complete reads; `bytesOfLastRead` gets the size of the last one. A buffer without space for
    // the next read is refused (kOutOfRange).
    u32 read(std::span<u8> buffer, u32 reads, u32& bytesOfLastRead, u32 timeout, tTimerTimeUnit unit, tStatus2& status);

    // Ends a read that is under way in another thread, at the scan that it has come to. Until the next commit later
    // reads give no more than what is there, one scan at most.
    void abort();

  private:
    // Both move `place` behind what they stored, and tell whether the read is complete.
    bool _readOnce(u8*& place, u8* end, const tTimeout& timeout, tStatus2& status);
    bool _readScan(u8*& place, u8* end, const tTimeout& timeout, tStatus2& status);
    // Waits for more samples. Returns false when there is no point in polling again.
    bool _wait(const tTimeout& timeout, tStatus2& status);
    // Asks the kernel side whether the sample clock brings no more samples, since the task was stopped. The run goes on
    // when the request is refused: not every kernel side knows it.
    bool _isRunOver();
    void _checkErrors(tStatus2& status);
    bool _isLastRead() const;

    const nZVORB100::tGUID deviceGUID;
    iBus& bus;
    tTarskAITimingControllerPrimitive& timing;
    tAIDeviceFIFOPrimitive& fifo;

    std::optional<tKernelSocket> kernel; // from the first start on
    nZVQLR100::tAITransferAnswer behaviour;
    u32 waitMode = nZVQLR100::tAIReadWaitMode::kPoll;
    std::vector<u32> readSizes; // in samples; reads use these sizes in turn
    std::size_t turn = 0;
    u32 samplesLeft = 0;   // of the read under way
    std::vector<u8> begun; // its samples so far, which the next read completes after a timeout
    u64 scansTaken = 0;
    tFixedTime lastTime;
    u32 readsDone = 0, lateReads = 0;
    bool isFinished = false;

    // An abort may come at any time, so what it touches stays as long as the primitive.
    std::atomic<bool> isAborted = false;
    tEvent samplesArrived;
};

}

#pragma once
// The analog input of one board: its primitives, and the task that has them.

#include "plugin/hardware/analog_input/adc_primitive.h"
#include "plugin/hardware/analog_input/immediate_transfer.h"

namespace nZVQLP100 {

class tAISubsystem;

struct tAIRunEnd {
    void operator()(tAISubsystem* input) const;
};

// A task counts as reading for as long as this handle lives.
using tAIRun = std::unique_ptr<tAISubsystem, tAIRunEnd>;

class tAISubsystem {
  public:
    tAISubsystem(const nBoards::tAnalogInput& board, tTarsk& chip, const nZVORB100::tGUID& device, tStatus2& status)
        : adc(board, chip, status), timing(chip), fifo(board, chip), transfer(device, chip.getBus(), timing, fifo) {}

    // Asks the kernel side how the starting task reads. Returns null on an error. Only one task can run at a time; a
    // second one raises kWrongState.
    tAIRun start(tStatus2& status) {
        if (status.isNotFatal() && isRunning.exchange(true)) raise(status, kWrongState);
        if (status.isFatal()) return nullptr;
        tAIRun run(this);
        transfer.prepare(status);
        timing.reserve(status);
        transfer.commit();
        return status.isFatal() ? nullptr : std::move(run);
    }

    tAIImmediateTransferPrimitive& getTransfer() { return transfer; }

  private:
    friend tAIRunEnd;

    tAI_ADCPrimitive adc;
    tTarskAITimingControllerPrimitive timing;
    tAIDeviceFIFOPrimitive fifo;
    tAIImmediateTransferPrimitive transfer;
    std::atomic<bool> isRunning = false;
};

inline void tAIRunEnd::operator()(tAISubsystem* input) const { input->isRunning = false; }

}

#pragma once
// The analog input of one board: its primitives, and the order in which they are taken and given back.

#include "plugin/hardware/analog_input/adc_primitive.h"
#include "plugin/hardware/analog_input/immediate_transfer.h"

namespace nZVQLP100 {

class tAISubsystem {
  public:
    tAISubsystem(const nBoards::tAnalogInput& board, tTarsk& chip, const nZVORB100::tGUID& device, tStatus2& status)
        : adc(board, chip, status), timing(chip), fifo(board, chip), transfer(device, chip.getBus(), timing, fifo) {}

    // The kernel side tells how the task that starts wants to read.
    void start(tStatus2& status) {
        transfer.prepare(status);
        timing.reserve(status);
        if (status.isNotFatal()) transfer.commit();
    }

    tAIImmediateTransferPrimitive& getTransfer() { return transfer; }

  private:
    tAI_ADCPrimitive adc;
    tTarskAITimingControllerPrimitive timing;
    tAIDeviceFIFOPrimitive fifo;
    tAIImmediateTransferPrimitive transfer;
};

}

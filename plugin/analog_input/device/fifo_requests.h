#pragma once
// When the board's FIFO asks for a transfer into the buffer of a task.

#include "plugin/analog_input/device/transfer_plan.h"
#include "plugin/settings/fields/ai_transfer.h"

namespace nZVQLX100 {

struct tFIFORequests {
    tCondition condition = tCondition::notEmpty; // as users see it
    u32 samplesInFIFO = 0;                       // that start a transfer, on boards that can choose
    nZVQLR100::tAIDeviceFIFOFields settings;
};

// Unless the user says when, interrupts come with the half full FIFO, but not later than they would matter.
tFIFORequests planInterrupts(const nBoards::tAnalogInput& input, const tTransfer& transfer);

// By DMA, or in bulk over USB. -200864 and -200865 when everything is to come at once at the end, and there is no such
// end or the FIFO can't hold it.
tFIFORequests planDMA(const nBoards::tAnalogInput& input, const nZVORB100::tGUID& device, const tTransfer& transfer,
                      tStatus2& status);

}

#pragma once
// When the board's FIFO asks for a transfer into the buffer of a task.

#include "plugin/analog_input/device/transfer_plan.h"
#include "plugin/settings/fields/ai_transfer.h"

namespace nZVQLX100 {

struct tFIFORequests {
    tCondition condition = tCondition::notEmpty; // as users see it
    u32 samplesInFIFO = 0;                       // this many start a transfer, on boards that can choose
    nZVQLR100::tAIDeviceFIFOFields settings;
};

// Unless the user says when, interrupts come with the half full FIFO, but not later than they would matter.
tFIFORequests planInterrupts(const nBoards::tAnalogInput& input, const tTransfer& transfer);

// Plans the requests for DMA or USB bulk transfer. If all samples are to be transferred at the end of the acquisition,
// raises kCompleteNeedsPretrigger when there is no such end, and kCompleteExceedsFIFO when the FIFO cannot hold them.
tFIFORequests planDMA(const nBoards::tAnalogInput& input, const nZVORB100::tGUID& device, const tTransfer& transfer,
                      tStatus2& status);

}

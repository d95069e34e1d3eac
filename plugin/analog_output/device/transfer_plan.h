#pragma once
// How the samples of an output task get to the board: whether there is a buffer, which mechanism empties it, and when
// the FIFO asks for more. The buffer is planned before the timing is compiled, and the transfer after that.

#include "framework/attributes/catalogue/transfer.h"
#include "framework/streaming/buffer_stream_settings.h"
#include "plugin/analog_output/output_device.h"
#include "plugin/analog_output/timing/output_timing.h"
#include "plugin/experts/user_choice.h"

namespace nZVQLX100 {

struct tOutputRequest {
    using tMechanism = tDataTransferActiveTransferMode;
    using tCondition = tOutputDataTransferCondition;

    tOutputGeneration generation = tOutputGeneration::first;
    nZVORB100::tGUID device = {};
    bool isOnThisHost = true;
    u32 channels = 1;
    tOutputTiming timing = {};

    tUserChoice<u64> bufferSize = {}, fifoSize = {}; // of each channel
    bool regenerates = true;
    tUserChoice<tWaitMode> waitMode = {tWaitMode::sleep};
    double sleepTime = 0.001; // seconds

    tUserChoice<tMechanism> mechanism = {tMechanism::immediate};
    tUserChoice<tCondition> condition = {tCondition::notFull};
    tUserChoice<u32> memoryMapped = {}, usbRequestBytes = {}, usbRequests = {};
    u32 onboardOnly = 0, mayGround = 0;

    u32 getBytesPerScan() const { return channels * nBoards::kOutputSampleBytes; }
};

struct tOutputPlan {
    u64 bufferSize = 0; // of each channel
    u32 fifoSize = 0;   // of each channel
    u32 usbRequestBytes = 0, usbRequests = 0;

    bool isBuffered = false;
    bool waitsForSampleClock = false; // one sample per clock, without a buffer
    tOutputRequest::tMechanism mechanism = tOutputRequest::tMechanism::immediate;
    u32 memoryMapped = 0;

    // The following fields are for a buffered task.
    tOutputRequest::tCondition condition = tOutputRequest::tCondition::notFull;
    u32 thresholdSamples = 1; // in the FIFO, at which it asks for more
    u32 interruptSamples = 1; // samples that one interrupt transfers
    nZVLMSL100::tStreamWait wait = {};

    bool usesInterrupts() const { return mechanism == tOutputRequest::tMechanism::interrupts; }
    // Bulk transfers over USB work the same way.
    bool usesDMA() const {
        return mechanism == tOutputRequest::tMechanism::dma || mechanism == tOutputRequest::tMechanism::usb;
    }
};

tOutputPlan planBuffer(const tDeviceDescriptor& board, const tOutputRequest& request, tStatus2& status);
void planTransfer(const tDeviceDescriptor& board, const tOutputRequest& request, tOutputPlan& plan, tStatus2& status);

// The condition as the FIFO encodes it; -1 for a condition that the FIFO does not have.
i32 getConditionCode(tOutputRequest::tCondition condition);

}

#pragma once
// Sets up a task whose samples go through a buffer: by interrupts, by DMA, or in bulk over USB.

#include "framework/streaming/dma_expert.h"
#include "plugin/analog_input/device/fifo_requests.h"
#include "plugin/analog_input/device/transfer_owner.h"
#include "plugin/settings/ai_transfer.h"

namespace nZVQLX100 {

class tAIBufferedTransfer {
  public:
    void initialize(const tTransferOwner& owner, tStatus2& status);

    // The FIFO is the primitive from which the samples come. `sleepTime` is in seconds.
    void compile(const tTransfer& transfer, u32 fifoPrimitiveID, double sleepTime, tStatus2& status);
    void release(tStatus2& status);

    tInputDMADataTransferExpert& getStream() { return stream; }
    // The DMA takes part in the steps of a task on boards that are driven over USB.
    void addTransferOperation(u32 kind, nZVMEL200::iControlProviderExpert::tOperations& operations,
                              tStatus2& status) const;

    // The FIFO requests that the last compile has chosen.
    const tFIFORequests& getRequests() const { return requests; }
    u32 getUSBRequests() const { return usbRequests; }

  private:
    void describeStream(const tTransfer& transfer, double sleepTime, tStatus2& status);
    void compileInterrupts(u32 fifoPrimitiveID, tStatus2& status);
    void compileDMA(const tTransfer& transfer, u32 fifoPrimitiveID, tStatus2& status);

    const tDeviceDescriptor* board = nullptr;
    nZVORB100::tGUID device;
    bool isWithoutHardware = false;
    tInputDMADataTransferExpert stream;
    nZVMEL200::tSettingsManager<nZVQLR100::tAIInterruptTransferSettings> interrupts;
    nZVMEL200::tSettingsManager<nZVQLR100::tAI_DMATransferSettings> dma;
    tFIFORequests requests;
    u32 usbRequests = 0; // the number of USB requests that are in flight at a time
};

}

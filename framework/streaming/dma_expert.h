#pragma once
// Carries the samples of a buffered task between the user and the board, by DMA or in bulk over USB. The expert of a
// device has one as a member, says what the stream is like, and configures it anew in each compile:
//
//   dma.initialize(task, status);                                     // once
//   dma.getStream().bufferScans = 1000; ...
//   dma.configure(status);                                            // from now on the task has a buffered stream
//   transfer.settings.dmaValue1 = dma.getKernelPrimitiveID();         // by which the board's transfer finds it
//   dma.release(status);                                              // when the task is to transfer in another way
//
// The device's expert passes the task's questions for terminals and control operations on to it.

#include "framework/experts/control_provider_expert.h"
#include "framework/experts/settings_manager.h"
#include "framework/streaming/buffer_stream_settings.h"
#include "framework/streaming/terminal.h"

namespace nZVLMSDX100 {

template <class UserMode, class KernelMode, nZVMSEL200::tStreamFlavor flavor> class tDMADataTransferExpert
    : public nZVORB100::tInterface<tDMADataTransferExpert<UserMode, KernelMode, flavor>, iControlProviderExpert,
                                   iTerminalProviderExpert> {
  public:
    using tOperations = iControlProviderExpert::tOperations;

    void initialize(nZVMEL200::iTaskFacade& task, tStatus2& status) {
        user.initialize(task, {tEnvironmentID::kProcess, 0, {}}, UserMode::kSupervisorClass, status);
        kernel.initialize(task, {tEnvironmentID::kKernel, 0, {}}, KernelMode::kSupervisorClass, status);
    }

    // The ID of the kernel-mode primitive is filled in automatically.
    auto& getStream() { return user.settings.fields(); }
    // These fields are for the driver of the transfer; the framework only passes them on.
    nZVLMSRL100::tBufferStreamKernelModeFields& getTransfer() { return kernel.settings.fields(); }

    void configure(tStatus2& status) {
        getStream().kernelPrimitiveID = kernel.getPrimitiveID();
        user.commit(status);
        kernel.commit(status);
        isConfigured = status.isNotFatal();
    }
    void release(tStatus2& status) {
        isConfigured = false;
        kernel.uncommit(status);
        user.uncommit(status);
    }

    // The primitive whose records hold the channels' samples, and the primitive that the board's transfer works with.
    u32 getStreamPrimitiveID() const { return user.getPrimitiveID(); }
    u32 getKernelPrimitiveID() const { return kernel.getPrimitiveID(); }

    // None of these adds anything while it is not configured.
    bool addTerminals(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) override {
        const tEnvironmentID here{tEnvironmentID::kProcess, 0, {}};
        if (isConfigured) terminals.add({here, getStream().bytesPerScan, user.getPrimitiveID(), flavor}, status);
        return isConfigured;
    }
    void addStartControlOperations(tOperations& operations, tStatus2& status) override {
        if (isConfigured) operations.add({user.getPrimitiveID(), tControlOperation::kStart}, status);
    }
    void addStopControlOperations(tOperations& operations, tStatus2& status) override {
        if (isConfigured) operations.add({user.getPrimitiveID(), tControlOperation::kStop}, status);
    }
    // The buffer is there as long as its primitives are reserved.
    void addCommitControlOperations(tOperations&, tStatus2&) override {}
    void addUncommitControlOperations(tOperations&, tStatus2&) override {}

  private:
    nZVMEL200::tSettingsManager<UserMode> user;
    nZVMEL200::tSettingsManager<KernelMode> kernel;
    bool isConfigured = false;
};

using tInputDMADataTransferExpert =
    tDMADataTransferExpert<nZVLMSRL100::tBufferInputStreamUserModeSettings,
                           nZVLMSRL100::tBufferInputStreamKernelModeSettings, nZVMSEL200::tStreamFlavor::bufferInput>;
using tOutputDMADataTransferExpert =
    tDMADataTransferExpert<nZVLMSRL100::tBufferOutputStreamUserModeSettings,
                           nZVLMSRL100::tBufferOutputStreamKernelModeSettings, nZVMSEL200::tStreamFlavor::bufferOutput>;

}

using nZVLMSDX100::tInputDMADataTransferExpert;
using nZVLMSDX100::tOutputDMADataTransferExpert;

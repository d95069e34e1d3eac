#pragma once
// Acquires codes from the inputs of the calibration multiplexer, without a task. The board's converter is taken for one
// acquisition at a time.

#include "framework/runtime/driver_proxy.h"
#include "framework/streaming/buffer_stream_settings.h"
#include "framework/streaming/stream.h"
#include "framework/streaming/stream_proxy.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/calibration/runtime/raw_samples.h"
#include "plugin/hardware/runtime/scoped_runtime.h"
#include "plugin/settings/ai_scan.h"
#include "plugin/settings/ai_timing.h"
#include "plugin/settings/ai_transfer.h"

namespace nZVQLR100 {

struct tCalibrationScan {
    u32 positive, negative; // terminals
    tSIRange range;
    u32 sampleDivisor, samplesPerChannel;
    u32 filterIndex = 0;
    u32 scanWord = 0;
};

class tAIRuntimeManager {
  public:
    // Reserves and commits the runtime. Samples come by interrupts when the classes name no DMA transfer.
    tAIRuntimeManager(tDriverProxy driver, const tDeviceDescriptor& product, const nBoards::tInputSupervisors& classes,
                      tStatus2& status);
    tAIRuntimeManager(tDriverProxy driver, const tDeviceDescriptor& product, tStatus2& status)
        : tAIRuntimeManager(std::move(driver), product, product.getInputSupervisors(), status) {}
    virtual ~tAIRuntimeManager() = default;

    // Does nothing while there is a runtime. A later runtime has the same primitive IDs.
    void reservePrimitivesAndCreateRuntime(tStatus2& status);
    void stopAndReleaseRuntime(tStatus2& status);

    // Sets up the next acquisitions, in a new runtime if there is none.
    void configure(const tCalibrationScan& scan, std::span<const u32> channels, tStatus2& status);
    void configureSingleChannel(const tCalibrationScan& scan, u32 channel, tStatus2& status) {
        configure(scan, {&channel, 1}, status);
    }

    // Gives the number of scans. Raises kNoRuntime without a runtime; raises kCalibrationOverflow when samples were
    // lost, or kCalibrationBusTooSlow when that happened on a USB port below high speed.
    virtual u32 acquire(std::span<u8> target, tStatus2& status);
    // Acquires into the manager's own buffer, where the samples stay until the next call. Raises `wrongCount` if
    // another number of samples arrives.
    tRawSamples acquireAll(i32 wrongCount, tStatus2& status);
    // Returns one mean for each channel; 0.0 when the acquisition fails.
    void readChannelMeans(std::span<double> means, tStatus2& status);

    // Sets the bytes of a sample in the manager's own buffer. The default is the board's sample size.
    void setBufferingMode(u32 width) { samples.width = width; }
    u32 getBufferingMode() const { return samples.width; }
    std::span<u8> getSampleBuffer() { return buffer; }

    // Raises kUndefined without a runtime.
    void sendADCControl(tStatus2& status);

  private:
    bool usesDMA() const { return !supervisors.dmaTransfer.empty(); }
    void setDefaultSettings();
    void addPrimitives(tStatus2& status);
    void addNetworkProxy(tStatus2& status);
    void setAcquisitionSize(const tCalibrationScan& scan, u32 channels, tStatus2& status);
    u32 runAndRead(nZVMSRL100::iInputStream& input, std::span<u8> target, tStatus2& status);
    void reportLostSamples(tStatus2& status) const;

    const tDriverProxy device;
    const tDeviceDescriptor& board;
    const nBoards::tInputSupervisors supervisors;

    tAIScanningFrontEndSettings frontEnd;
    tAITimingControllerSettings timing;
    tAI_ADCSettings adc;
    tAIDeviceFIFOSettings fifo;
    tAISubsystemSettings subsystem;
    nZVLMSRL100::tBufferInputStreamUserModeSettings stream;
    nZVLMSRL100::tBufferInputStreamKernelModeSettings kernelStream;
    tAI_DMATransferSettings dma;
    tAIInterruptTransferSettings interrupts;
    nZVMSRL100::tNetworkProxyPrimitiveSettings dispatcher, proxy; // for a device of another host

    std::optional<tScopedRuntime> runtime;
    u32 readPrimitiveID = kNoPrimitive; // the stream, or its proxy
    std::vector<u8> buffer;
    tRawSamples samples;
};

}

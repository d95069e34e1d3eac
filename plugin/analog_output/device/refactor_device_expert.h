#pragma once
// Serves analog output on the USB and lab boards. One primitive has all DACs of the task; samples get there at once, by
// interrupts, or by DMA and bulk transfers.

#include "plugin/analog_output/channel/refactor_channel_expert.h"
#include "plugin/analog_output/device/dac_conditions.h"
#include "plugin/analog_output/device/output_device_expert.h"
#include "plugin/analog_output/timing/refactor_timing_expert.h"

namespace nZVQLX100 {

class tAORefactorDeviceExpert final : public tRegisteredDerived<tAORefactorDeviceExpert, tOutputDeviceExpert> {
  public:
    tAORefactorDeviceExpert();

  private:
    tOwned<tOutputTimingExpert> _createTiming(std::string_view className, tStatus2& status) override;
    u32 _createPrimitives(tStatus2& status) override;
    std::unique_ptr<tOutputChannelExpert> _createChannel(const tOutputChannelOrigin& origin, tStatus2& status) override;
    void _compileTransfer(tStatus2& status) override;
    void _addOperation(tOutputPart part, u32 kind, tOperations& operations, tStatus2& status) override;

    void compileLabRoute(tStatus2& status);
    void compileDACs(i32 updateMode, tStatus2& status);
    void _compileBufferedTransfer(tStatus2& status);
    void _compileInterruptTransfer(tStatus2& status);
    void _compileDMATransfer(tStatus2& status);
    void _compileUnbufferedTransfer(tStatus2& status);

    tAORefactorTimingExpert* ownTiming = nullptr;
    tSettingsManager<nZVQLR100::tAORefactorDACSettings> dacs;
    tSettingsManager<nZVQLR100::tAOImmedTransferSettings> immediateTransfer;
    tSettingsManager<nZVQLR100::tAOWaitForNextSampleClockSettings> waiting;
    tSettingsManager<nZVQLR100::tAOInterruptTransferSettings> interruptTransfer;
    tSettingsManager<nZVQLR100::tOutputDMATransferSettings> dmaTransfer;
    std::optional<tDACConditions> conditions;
    tMRURouteSpecifierStrategyParamBlock routeParameters;
    std::optional<tRouteExpert> labRoute; // inside a lab board, to its first output
};

}

/*
 * Declares the expert that fills in the first-generation steps of the common output expert:
 * creating timing, primitives and channels, compiling the transfer and adding control operations.
 * Its settings managers live as long as the expert, and a compile commits or uncommits them to
 * suit the chosen transfer.
 */
#pragma once
// Serves analog output on the plug-in boards. Samples go through the FIFO, through a transfer to the DACs, or straight
// into their registers.

#include "plugin/analog_output/channel/channel_expert.h"
#include "plugin/analog_output/device/output_device_expert.h"
#include "plugin/analog_output/timing/timing_expert.h"

namespace nZVQLX100 {

class tDeprecatedAODeviceExpert final : public tRegisteredDerived<tDeprecatedAODeviceExpert, tOutputDeviceExpert> {
  public:
    tDeprecatedAODeviceExpert();

  private:
    tOwned<tOutputTimingExpert> _createTiming(std::string_view className, tStatus2& status) override;
    u32 _createPrimitives(tStatus2& status) override;
    std::unique_ptr<tOutputChannelExpert> _createChannel(const tOutputChannelOrigin& origin, tStatus2& status) override;
    void _releaseChannel(tOutputChannelExpert& channel, tStatus2& status) override;
    void _compileTransfer(tStatus2& status) override;
    void _addOperation(tOutputPart part, u32 kind, tOperations& operations, tStatus2& status) override;

    void _compileBufferedTransfer(tStatus2& status);
    void _compileUnbufferedTransfer(tStatus2& status);

    // Not owned: the object belongs to the result of _createTiming, which must have run before a
    // timing step is added.
    tAOTimingExpert* ownTiming = nullptr;
    // _createPrimitives initializes these three managers, so it has to precede the first compile.
    tSettingsManager<nZVQLR100::tAOGroundRefSettings> groundReference;
    tSettingsManager<nZVQLR100::tAO_FIFOSettings> fifo;
    tSettingsManager<nZVQLR100::tAO_DACTransferSettings> dacTransfer;
};

}

#pragma once
// The primitives of clocked digital input and of change detection.

#include "framework/digital/port_accessors.h"
#include "plugin/digital/clocked/stream_builder.h"
#include "plugin/settings/clocked_digital.h"
#include "plugin/settings/digital_lines.h"

namespace nZVQLX100 {

using tCDIOInputPaths = tCDIOStreamBuilder<nZVQLR100::tCDI_FIFOSettings, nZVQLR100::tCDIInterruptTransferSettings,
                                           nZVQLR100::tCDIImmediateTransferSettings,
                                           nZVQLR100::tCDI_DMATransferSettings, tInputDMADataTransferExpert>;

class tCDIOInputStreamSettingsBuilder final
    : public tRegisteredDerived<tCDIOInputStreamSettingsBuilder, tCDIOInputPaths> {
  public:
    tCDIOInputStreamSettingsBuilder() : tRegisteredDerived(kDigitalInputLists) {}

    void initialize(const nZVCDX100::tDigBuilderContext& parts, tStatus2& status) override;
    // Raises kOutOfRange for a mechanism that the board does not know.
    void compile(tStatus2& status) override;
    void removeAllSettingsFromRuntime() override;
    bool addTerminals(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) override;

  private:
    u32 _findPrimitive(tCDIOPart part) const override;

    // Each gives the primitive that the task reads.
    u32 compileChangeDetection(tStatus2& status);
    u32 compileTransfer(tStatus2& status);
    u32 compileDMA(tStatus2& status);
    u32 compileInterrupts(tStatus2& status);
    u32 compileImmediate(tStatus2& status);

    void compileExtraLines(tStatus2& status);
    void describeStream(tStatus2& status);
    void commitFIFO(tStatus2& status);
    void removeChangeDetection();

    tSettingsManager<nZVQLR100::tChangeDetectionSettings> changeDetection;
    tSettingsManager<nZVCDR110::tImmedDigSettings> extraLines; // lines that are watched, but are in no channel
    nZVCDX100::tPortAccessors readers;                         // of the change detection without a buffer
};

}

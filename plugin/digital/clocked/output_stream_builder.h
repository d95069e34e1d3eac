#pragma once
// The primitives of clocked digital output, and the stream by which its lines are read back.

#include "framework/digital/port_accessors.h"
#include "plugin/digital/clocked/stream_builder.h"
#include "plugin/settings/clocked_digital.h"

namespace nZVQLX100 {

using tCDIOOutputPaths = tCDIOStreamBuilder<nZVQLR100::tCDO_FIFOSettings, nZVQLR100::tCDOInterruptTransferSettings,
                                            nZVQLR100::tCDOImmediateTransferSettings,
                                            nZVQLR100::tCDO_DMATransferSettings, tOutputDMADataTransferExpert>;

class tCDIOOutputStreamSettingsBuilder final
    : public tRegisteredDerived<tCDIOOutputStreamSettingsBuilder, tCDIOOutputPaths> {
  public:
    tCDIOOutputStreamSettingsBuilder() : tRegisteredDerived(kDigitalOutputLists) {}

    void initialize(const nZVCDX100::tDigBuilderContext& parts, tStatus2& status) override;
    // Changes nothing for a mechanism that the board does not know.
    void compile(tStatus2& status) override;
    void removeAllSettingsFromRuntime() override;
    bool addTerminals(iItemAdder<nZVMSEL200::tTerminal>& terminals, tStatus2& status) override;

  private:
    void compileDMA(tStatus2& status);
    void compileInterrupts(tStatus2& status);
    void compileImmediate(tStatus2& status);

    nZVLMSRL100::tBufferOutputStreamUserModeFields& describeStream(tStatus2& status);
    // The channels write to that primitive, and read their lines back.
    void connectChannels(u32 primitive, tStatus2& status);

    nZVCDX100::tPortStream readBack;
};

}

#pragma once
// An analog output of the first generation, which has primitives of its own: its DAC, and a writer of the DAC's
// register while it is memory-mapped.

#include "framework/experts/settings_manager.h"
#include "framework/streaming/terminal.h"
#include "plugin/analog_output/channel/output_channel_expert.h"
#include "plugin/settings/ao_first_generation.h"

namespace nZVQLX100 {

class tAOChannelExpert final : public tRegisteredDerived<tAOChannelExpert, tOutputChannelExpert> {
  public:
    tAOChannelExpert() = default;
    tAOChannelExpert(const tOutputChannelOrigin& origin, tStatus2& status);

    // This is called after the verification; the mode is a tDACUpdateMode.
    void compileSettings(i32 updateMode, tStatus2& status);
    void releaseSettings(tStatus2& status);
    // A memory-mapped channel has records of its own, and ignores the arguments.
    void compileScaling(u32 primitive, u32 byteOffset, tStatus2& status) override;

    const tSettingsManager<nZVQLR100::tAO_DACSettings>& getDAC() const { return dac; }
    const tSettingsManager<nZVQLR100::tAOMemoryMappedSettings>& getWriter() const { return writer; }
    // The terminal of the writer of the DAC's register.
    nZVMSEL200::tTerminal getTerminal() const;

  private:
    tSettingsManager<nZVQLR100::tAO_DACSettings> dac;
    tSettingsManager<nZVQLR100::tAOMemoryMappedSettings> writer;
};

}

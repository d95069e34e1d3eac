#pragma once
// What times the conversions of the analog input. It learns from the kernel side, which programs the clocks, how a
// conversion is started.

#include "plugin/hardware/registers/tarsk.h"
#include "plugin/settings/fields/ai_timing.h"

namespace nZVQLP100 {

using nZVQLRLP100::nTarsk::tTarsk;

class tTarskAITimingControllerPrimitive {
  public:
    explicit tTarskAITimingControllerPrimitive(tTarsk& chip) : registers(chip) {}

    void configure(const nZVQLR100::tAITimingConfiguration& wanted);
    const nZVQLR100::tAITimingConfiguration& getConfiguration() const { return configuration; }

    void reserve(tStatus2& status);

    // Starts one conversion of the scan list; raises kInternal before it is configured.
    void strobe(tStatus2& status);

    // Holds the clocks of the input, or lets them go.
    void setHold(bool on);

  private:
    // An unknown mode leaves the previous one in force.
    void _setTimingMode(i32 mode);

    tTarsk& registers;
    nZVQLR100::tAITimingConfiguration configuration;
    i32 strobeMode = nZVQLR100::tAITimingMode::kNotSet;
};

}

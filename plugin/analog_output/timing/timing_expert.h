/*
 * Declares an expert that is initialized once for its device and can then be compiled again and
 * again. One settings manager holds the result of the latest compile and also supplies the
 * primitive ID.
 */
#pragma once
// Times the analog output of the first generation.

#include "framework/experts/settings_manager.h"
#include "plugin/analog_output/timing/output_timing_expert.h"
#include "plugin/settings/ao_first_generation.h"

namespace nZVQLX100 {

class tAOTimingExpert final : public tRegisteredDerived<tAOTimingExpert, tOutputTimingExpert> {
  public:
    void initializeForDevice(const tOutputDevice& device, const IwqsObjectEZPtr& configuration,
                             tStatus2& status) override;
    // Commits the timing controller of a hardware-timed task, too.
    void compile(u32 channels, u64 bufferSamples, tStatus2& status) override;
    u32 getPrimitiveID() const override { return controller.getPrimitiveID(); }

    // Callers can read the settings through this but not change them, as compile() has already
    // committed them.
    const tSettingsManager<nZVQLR100::tAOTimingControllerSettings>& getController() const { return controller; }

  private:
    void _buildTimingControllerSettings(u64 bufferSamples, u32 startDelay, tStatus2& status);

    tSettingsManager<nZVQLR100::tAOTimingControllerSettings> controller;
};

}

#pragma once
// Times the analog output of the second generation. The device expert adds to the settings of the timing controller
// after each compile, and commits them last.

#include "framework/experts/settings_manager.h"
#include "plugin/analog_output/timing/output_timing_expert.h"
#include "plugin/settings/ao_second_generation.h"

namespace nZVQLX100 {

class tAORefactorTimingExpert final : public tRegisteredDerived<tAORefactorTimingExpert, tOutputTimingExpert> {
  public:
    void initializeForDevice(const tOutputDevice& device, const IwqsObjectEZPtr& configuration,
                             tStatus2& status) override;
    nZVMEL200::iAttribute* getAttribute(u32 id, tStatus2& status) override;
    void compile(u32 channels, u64 bufferSamples, tStatus2& status) override;
    u32 getPrimitiveID() const override { return controller.getPrimitiveID(); }

    nZVQLR100::tOutputTimingRecord& getRecord() { return controller.settings.record; }
    void commit(tStatus2& status);
    void getWaitForNextSampleClockParameters(nZVQLR100::tAOWaitForNextSampleClockFields& fields);

    // Only boards with an FPGA start the timing controller for a simultaneous update.
    bool startsController() const;
    void addStartControlOperations(tControlOperationAdder& operations, tStatus2& status) override;
    void addStopControlOperations(tControlOperationAdder& operations, tStatus2& status) override;

  private:
    bool _usesController() const override;
    void compileSampleClock(tStatus2& status);
    double getMasterRate(tStatus2& status);
    // Lowers the highest rate to that at which the board can update so many channels, and refuses a rate above it.
    void limitRateToChannels(u32 channels, tStatus2& status);
    // The smallest divisor of the chosen timebase with which the board can update so many channels.
    u32 getSmallestDivisor(u32 channels, tStatus2& status);
    void _buildTimingControllerSettings(u64 bufferSamples, u32 startDelay, tStatus2& status);

    tSettingsManager<nZVQLR100::tOutputTimingControllerSettings> controller;
};

}

#pragma once
// Times the analog input of boards whose converter goes from channel to channel: a sample clock starts each scan, and a
// convert clock each conversion in it.

#include "framework/experts/settings_manager.h"
#include "framework/experts/supported_sync_strategies.h"
#include "plugin/analog_input/timing/scan_clocks.h"
#include "plugin/analog_input/timing/scan_signals.h"
#include "plugin/analog_input/timing/timing_expert.h"
#include "plugin/settings/ai_timing.h"

namespace nZVQLX100 {

class tAIConversionLevelTimingExpert final
    : public tRegisteredDerived<tAIConversionLevelTimingExpert, tAITimingExpert, nZVMEL200::iSupportedSyncStrategies> {
  public:
    void initializeForDevice(nZVMEL200::iTaskFacade& task, const IwqsObjectEZPtr& configuration,
                             iTerminalUtilities& terminals, const nZVORB100::tGUID& device,
                             const tDeviceDescriptor& descriptor, tStatus2& status) override;

    // Some boards lack some attributes.
    nZVMEL200::iAttribute* getAttribute(u32 id, tStatus2& status) override;
    void getSupportedSyncStrategies(iItemAdder<std::string>& names, tStatus2& status) override;

    f64k estimateSampleClockRate(u32 channels, tStatus2& status) override;
    bool hasSampleClockWithoutStartTrigger(tStatus2& status) override;
    std::array<tChannelNameAttribute*, 3> getAnalogTriggerParts(tStatus2& status) override;

    tScanTiming computeTiming(const tScan& scan, tStatus2& status) override;
    void updateTimingSettings(bool readsInProcess, bool withoutPulse, tStatus2& status) override;
    u32 getTimingPrimitiveHandle() const override { return controller.getPrimitiveID(); }

    void addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status) override;
    void addUncommitControlOperations(tControlOperationAdder& operations, tStatus2& status) override;
    void addStartControlOperations(tControlOperationAdder& operations, tStatus2& status) override;

  private:
    using tConvertTimebase = nZVTLXA100::tQIOAIConvertTimebaseSource;

    // The steps of computeTiming, in their order.
    tScanTiming readTiming(tStatus2& status);
    tScanClocks readClocks(const tScan& scan, const tScanTiming& timing, tStatus2& status);
    f64k getWantedSampleRate(tStatus2& status);
    tTimebaseDivisors compileConvertTimebase(tScanClocks& clocks, tStatus2& status);
    // Gives the attribute of the source when it is an outer clock.
    tInputRouteExpert::tTerminalAttribute* compileSampleClock(tScanClocks& clocks, tTimebaseDivisors convertTimebases,
                                                              bool isHardwareTimed, tStatus2& status);
    void compileConvertClock(tScanClocks& clocks, const tScanTiming& timing, tStatus2& status);
    void compileDelay(tScanClocks& clocks, tStatus2& status);
    void compileConvertDivisor(tScanClocks& clocks, tStatus2& status);
    void checkSampleRate(const tScanClocks& clocks, tStatus2& status);
    void exportSampleClock(tInputRouteExpert::tTerminalAttribute* outerSource, tStatus2& status);
    // Gives the ticks of the start delay.
    u32 compileTriggers(const tTriggerSource* channel, const tDelayCounter& counter,
                        nZVMEL200::tAttributeBase* outerSource, tScanTiming& timing, tStatus2& status);
    void checkSampleCount(const tScanTiming& timing, tStatus2& status);
    void configure(const tScan& scan, const tScanClocks& clocks, const tScanTiming& timing, u32 startDelay);

    void reportExceededScanRate(const tScanClocks& clocks, double highest, tStatus2& status);
    void reportUnknownTimebase(i32 code, tStatus2& status,
                               std::source_location where = std::source_location::current());

    tAttributeEnum<nZVTLXA100::tAcquisitionType> acquisition{4864};
    tAttribute<u64> samples{4880};
    tAttributeEnum<nZVTLXA100::tSampleTimingType> timingType{4935};
    tAttribute<double> highestSampleRate{8904};
    tAttribute<double> convertRate{6216};
    tAttribute<u32> convertDivisor{4917};
    tAttributeEnum<tConvertTimebase> convertTimebase{4921};
    tAttribute<double> highestConvertRate{8905};
    tAttribute<double> convertDelay{4887};
    tAttributeEnum<tDigitalWidthUnits> convertDelayUnits{4868};
    tAttributeEnum<nZVTLXA100::tExportAction> sampleClockExport{6251};
    tAttribute<u32> pulseSelector{8784};
    tAttributeEnum<nZVTLXA100::tSignal> pulseKind{8783};
    tAttribute<double> controllerTime{9556};
    tAttribute<u64> transferBlock{8980};

    // Read by others, or by nobody so far.
    tAttributeEnum<nZVTLXA100::tPolarity> convertClockPolarity{5768};
    tAttribute<u32> waitCount{8941}, waitOption{8942};
    tAttributeEnum<nZVTLXA100::tWaitMode> waitMode{8943};
    tAttribute<i32> unused{10592};

    std::unique_ptr<tScanSignals> signals; // null until the initialization has succeeded
    tSettingsManager<nZVQLR100::tAITimingControllerSettings> controller;
};

}

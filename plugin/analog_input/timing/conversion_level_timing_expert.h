/*
 * Declares the expert that holds the attributes of the timing, the scan signals and the settings
 * of the timing controller. computeTiming is divided into private steps: readTiming gives a
 * tScanTiming, readClocks a tScanClocks, and the later steps take these by reference, so each can
 * build on what the ones before it have written. Errors travel in the status that the steps share.
 * The arithmetic on the clocks is in scan_clocks.cpp, whose functions work on the same
 * tScanClocks.
 */
#pragma once
// Times the analog input of boards whose converter goes from channel to channel: a sample clock starts each scan, and a
// convert clock each conversion in it.

#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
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
    // After a fatal status the object has no signals and its attribute list has been emptied or
    // was not filled, so it must not be used as if it were ready.
    void initializeForDevice(nZVMEL200::iTaskFacade& task, const IwqsObjectEZPtr& configuration,
                             iTerminalUtilities& terminals, const nZVORB100::tGUID& device,
                             const tDeviceDescriptor& descriptor, tStatus2& status) override;

    // Some boards lack some attributes.
    nZVMEL200::iAttribute* getAttribute(u32 id, tStatus2& status) override;
    void getSupportedSyncStrategies(iItemAdder<std::string>& names, tStatus2& status) override;

    // The result can be unknown, so test it with isKnown before using the number.
    f64k estimateSampleClockRate(u32 channels, tStatus2& status) override;
    bool hasSampleClockWithoutStartTrigger(tStatus2& status) override;
    // The places have a fixed meaning: start, reference, then pause trigger.
    std::array<tChannelNameAttribute*, 3> getAnalogTriggerParts(tStatus2& status) override;

    tScanTiming computeTiming(const tScan& scan, tStatus2& status) override;
    void updateTimingSettings(bool readsInProcess, bool withoutPulse, tStatus2& status) override;
    u32 getTimingPrimitiveHandle() const override { return controller.getPrimitiveID(); }

    void addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status) override;
    void addUncommitControlOperations(tControlOperationAdder& operations, tStatus2& status) override;
    void addStartControlOperations(tControlOperationAdder& operations, tStatus2& status) override;

  private:
    using tConvertTimebase = tQIOAIConvertTimebaseSource;

    // The steps of computeTiming, in their order.
    tScanTiming readTiming(tStatus2& status);
    tScanClocks readClocks(const tScan& scan, const tScanTiming& timing, tStatus2& status);
    f64k getWantedSampleRate(tStatus2& status);
    // Gives timebases in the form that compileSampleClock takes as `convertTimebases`, hence its
    // place before that step.
    tTimebaseDivisors compileConvertTimebase(tScanClocks& clocks, tStatus2& status);
    // Gives the attribute of the source when it is an external clock.
    tInputRouteExpert::tTerminalAttribute* compileSampleClock(tScanClocks& clocks, tTimebaseDivisors convertTimebases,
                                                              bool isHardwareTimed, tStatus2& status);
    void compileConvertClock(tScanClocks& clocks, const tScanTiming& timing, tStatus2& status);
    void compileDelay(tScanClocks& clocks, tStatus2& status);
    // Has to follow compileDelay: when no rate or divisor is wanted, chooseConvertRate reads the
    // chosen delay to see how much of the sample period is left.
    void compileConvertDivisor(tScanClocks& clocks, tStatus2& status);
    // Whether a scan fits depends on the delay and the convert rate together, so this check has to
    // come after both are chosen.
    void checkSampleRate(const tScanClocks& clocks, tStatus2& status);
    void exportSampleClock(tInputRouteExpert::tTerminalAttribute* externalSource, tStatus2& status);
    // Gives the ticks of the start delay.
    u32 compileTriggers(const tTriggerSource* channel, const tDelayCounter& counter,
                        nZVMEL200::tAttributeBase* externalSource, tScanTiming& timing, tStatus2& status);
    void checkSampleCount(const tScanTiming& timing, tStatus2& status);
    // Takes no status and so can't report a failure; whatever may be refused has to be refused in
    // the steps before it.
    void configure(const tScan& scan, const tScanClocks& clocks, const tScanTiming& timing, u32 startDelay);

    void reportExceededScanRate(const tScanClocks& clocks, double highest, tStatus2& status);
    // The default argument is evaluated where the function is called, so the report carries the
    // caller's place. A helper that wraps this call has to pass on its own caller's `where`.
    void reportUnknownTimebase(i32 code, tStatus2& status,
                               std::source_location where = std::source_location::current());

    // Each attribute from here to `unused` is also listed in initializeForDevice. A new one needs
    // an entry there too, or it does not get into the attribute list.
    tAttributeEnum<tAcquisitionType> acquisition{kAcquisitionType};
    tAttribute<u64> samples{kSamplesPerChannel};
    tAttributeEnum<tSampleTimingType> timingType{kTimingType};
    tAttribute<double> highestSampleRate{kMaximumSampleRate};
    tAttribute<double> convertRate{kConvertClockRate};
    tAttribute<u32> convertDivisor{kConvertClockDivisor};
    tAttributeEnum<tConvertTimebase> convertTimebase{kConvertClockTimebase};
    tAttribute<double> highestConvertRate{kMaximumConvertRate};
    // The number means nothing without convertDelayUnits: the clocks take it as seconds or else as
    // ticks of the convert timebase.
    tAttribute<double> convertDelay{kConvertDelay};
    tAttributeEnum<tDigitalWidthUnits> convertDelayUnits{kConvertDelayUnits};
    tAttributeEnum<tExportAction> sampleClockExport{kSampleClockExportAction};
    tAttribute<u32> pulseSelector{kLinkedPulse};
    // getAttribute hides this one on small USB boards, but not pulseSelector.
    tAttributeEnum<tSignal> pulseKind{kLinkedPulseKind};
    tAttribute<double> controllerTime{kTimingControllerTime};
    tAttribute<u64> transferBlock{kInputTransferBlock};

    // These attributes are read by other experts, or are unused.
    tAttributeEnum<tPolarity> convertClockPolarity{kConvertClockPolarity};
    // Found through getAttribute only on plug-in boards, or while no board is set.
    tAttribute<u32> waitCount{kNextSampleWaitCount}, waitOption{kNextSampleWaitOption};
    tAttributeEnum<tWaitMode> waitMode{kNextSampleWaitMode};
    tAttribute<i32> unused{kOption10592};

    std::unique_ptr<tScanSignals> signals; // null until the initialization has succeeded
    // Declared last and therefore destroyed first, while the signals and attributes above still
    // exist.
    tSettingsManager<nZVQLR100::tAITimingControllerSettings> controller;
};

}

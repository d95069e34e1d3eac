#pragma once
// What the timing experts of both generations have in common: the attributes, the clocks, the triggers and the export
// of the sample clock. Each adds the settings of its timing controller.

#include "framework/attributes/catalogue/transfer.h"
#include "plugin/analog_output/output_device.h"
#include "plugin/analog_output/timing/output_timing.h"
#include "plugin/analog_output/timing/update_limits.h"
#include "plugin/experts/timing/timing_expert.h"
#include "plugin/experts/timing/update_rate_committal_strategy.h"
#include "plugin/experts/triggers/pause_trigger_expert.h"
#include "plugin/experts/triggers/start_trigger_expert.h"
#include "plugin/experts/while_running.h"

namespace nZVQLX100 {

class tOutputTimingExpert : public nZVORB100::tDerived<tOutputTimingExpert, tTimingExpert> {
  public:
    // This is called once, before anything else.
    virtual void initializeForDevice(const tOutputDevice& device, const IwqsObjectEZPtr& configuration,
                                     tStatus2& status) = 0;
    // Makes routes and settings of what the user has set. The buffer is that of all channels; 0 for none.
    virtual void compile(u32 channels, u64 bufferSamples, tStatus2& status) = 0;
    // The ID of the timing controller's primitive.
    virtual u32 getPrimitiveID() const = 0;

    // A board without a clock has the timing type alone.
    nZVMEL200::iAttribute* getAttribute(u32 id, tStatus2& status) override;
    tOutputTiming getTiming() const;
    double getRate() { return rate.getActualValue(); }

    void addCommitControlOperations(tControlOperationAdder& operations, tStatus2& status) override;
    void addUncommitControlOperations(tControlOperationAdder& operations, tStatus2& status) override;

  protected:
    struct tWaitParameters {
        u32 count, lateIsWarning;
        i32 mode;
    };

    void _initialize(const tOutputDevice& device, const IwqsObjectEZPtr& configuration, const tAttributeHash& hash,
                     tStatus2& status);

    // The steps of a compile. The first one gives false when the board has no clock, or on an error.
    bool _beginCompile(tStatus2& status);
    void _checkSimultaneousUpdate(tStatus2& status);
    void _chooseTimebase(tStatus2& status);
    void _resolveSampleClock(tStatus2& status);
    void _applyUpdateRateLimits(bool warnsOfSettling, tStatus2& status);
    // The request is the one by which the timing controller takes a new divisor; without one the rate stays as it is.
    void _allowRateChanges(std::optional<u32> request, u32 smallestDivisor, tStatus2& status);
    // Gives the ticks of the start delay.
    u32 _compileSignals(tStatus2& status);
    tUpdateBlocks _countUpdates(u64 bufferSamples, u64 mostUpdates, tStatus2& status);
    tWaitParameters _getWaitParameters();

    // Whether the triggers and the timing controller take part in the commit.
    virtual bool _usesController() const { return timing.isHardwareTimed(); }

    tOutputTiming timing; // as it was compiled
    tAttribute<double> highestRate{kMaximumSampleRate};

  private:
    struct tSignals {
        tSignals(const tRouteContext& context, const tDeviceDescriptor& board, tStatus2& status);

        tOutputRouteExpert sampleClockExport;
        tAnalogTriggerSubExpert comparator;
        tStartTriggerExpert startTrigger;
        tPauseTriggerExpert pauseTrigger;
    };

    tAttribute<double>* getTimebaseRate(tStatus2& status);
    void refuseTrigger(tTriggerExpert& trigger, tStatus2& status);

    tAttribute<u64> samples{kSamplesPerChannel}, transferBlock{kOutputTransferBlock};
    tAttributeEnum<tAcquisitionType> acquisition{kAcquisitionType};
    tAttributeEnum<tSampleTimingType> timingType{kTimingType};
    tAttribute<u32> simultaneous{kSimultaneousUpdate}, unused{kOption12540};
    tAttribute<u32> waitCount{kNextSampleWaitCount}, waitOption{kNextSampleWaitOption};
    tAttributeEnum<tWaitMode> waitMode{kNextSampleWaitMode};

    nZVMEL200::iTaskFacade* task = nullptr;
    std::unique_ptr<tSignals> signals;                               // null until the initialization has succeeded
    tInputRouteExpert::tTerminalAttribute* externalSource = nullptr; // of the sample clock, in this compile
    std::optional<tWhileRunning<tUpdateRateCommittalStrategy>> rateChanges;
};

}

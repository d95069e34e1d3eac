#pragma once
// What the device expert of analog input asks of the expert that times its tasks. The table of boards names the class:
//
//   const auto timing = createInstanceOf<tAITimingExpert>(board.getInputSupervisors().timingExpert, status);
//   timing->initializeForDevice(task, configuration, terminals, device, board, status);
//   const tScanTiming reached = timing->computeTiming({.channels = 2}, status);    // with each compile
//   timing->updateTimingSettings(false, false, status);

#include "plugin/analog_input/timing/scan.h"
#include "plugin/experts/timing/timing_expert.h"

namespace nZVQLX100 {

class tAITimingExpert : public tRegisteredDerived<tAITimingExpert, tTimingExpert> {
  public:
    // This is called once, before anything else. Raises kUndefined for a board without analog input.
    virtual void initializeForDevice(nZVMEL200::iTaskFacade& task, const IwqsObjectEZPtr& configuration,
                                     iTerminalUtilities& terminals, const nZVORB100::tGUID& device,
                                     const tDeviceDescriptor& descriptor, tStatus2& status) = 0;

    // Estimates the sample rate for converters that trade speed for quality, which have to know it before the rest is
    // worked out. The result is not known for other converters, and without a sample clock.
    virtual f64k estimateSampleClockRate(u32 channels, tStatus2& status) = 0;
    // If this is true, the first sample clock comes when the task starts.
    virtual bool hasSampleClockWithoutStartTrigger(tStatus2& status) = 0;
    // The channels that the start, the reference and the pause trigger watch; null for a trigger that watches none.
    virtual std::array<tChannelNameAttribute*, 3> getAnalogTriggerParts(tStatus2& status) = 0;

    // Makes routes and settings of what the user has set, and returns the timing that results.
    virtual tScanTiming computeTiming(const tScan& scan, tStatus2& status) = 0;
    // Hands the settings to the runtime. Some transfers read in the process of the user; some take over the pulse that
    // goes with the conversions.
    virtual void updateTimingSettings(bool readsInProcess, bool withoutPulse, tStatus2& status) = 0;
    // The ID of the timing controller's primitive, for settings that name it; kNoPrimitive before the initialization.
    virtual u32 getTimingPrimitiveHandle() const = 0;
};

}

#pragma once
// The rules that turn a user's settings into the plan of a digital task. The plan is passed in with the transfer that
// the channels have agreed on. A task with a transfer takes all three steps, any other task only the first.

#include "framework/broker/guid.h"
#include "framework/values/case_insensitive_string.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/digital/clocked/plan.h"

namespace nZVQLX100 {

struct tCDIORequest {
    const tDeviceDescriptor* board = nullptr;
    nZVORB100::tGUID device = {};
    bool isOutput = false;

    tSampleTimingType timingType = tSampleTimingType::onDemand;
    tAcquisitionType sampleMode = tAcquisitionType::continuous;
    u64 samplesPerChannel = 0;
    tUserChoice<double> rate = {};
    tText clockSource = {};
    bool hasClockSource = false;

    tUserChoice<u64> inputBufferSize = {}, outputBufferSize = {};
    u64 inputBlockSize = 0, outputBlockSize = 0;
    tOverwriteMode overwriteMode = tOverwriteMode::forbidden;
    tRegenerationMode regenerationMode = tRegenerationMode::allowed;
    tUserChoice<tWaitMode> waitMode = {}; // these two of the task's direction
    double sleepTime = 0.0;

    std::u16string_view unclockedLine = {}; // the first line of a port that follows no clock
    bool hasDrivenInput = false;            // a channel that does not release its lines
};

void planTiming(const tCDIORequest& request, tCDIOPlan& plan, tStatus2& status);
void checkSampleClock(const tCDIORequest& request, tStatus2& status);
void planTransfer(const tCDIORequest& request, tCDIOPlan& plan, tStatus2& status);

}

#pragma once
// How the samples of a task get from the board to its user: by which mechanism, and through how large a buffer. What
// the user has asked for has to fit together, and to fit the board and the timing of the task.

#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"
#include "plugin/analog_input/task_settings.h"
#include "plugin/analog_input/timing/scan.h"
#include "plugin/boards/device_descriptor.h"

namespace nZVQLX100 {

using tMechanism = tDataTransferActiveTransferMode;
using tCondition = tInputDataTransferCondition;

struct tTransferRequest {
    const tDeviceDescriptor& board;
    const nZVORB100::tGUID& device;
    const tInputTaskSettings& channels;
    const tScanTiming& timing;
    tTriggerType referenceTrigger = tTriggerType::none;

    // What the user has left to the driver is empty.
    std::optional<u64> bufferSize = {}; // scans; 0 for no buffer
    std::optional<tWaitMode> waitMode = {};
    std::optional<tOverwriteMode> overwriteMode = {};
    // How the task waits for the next sample clock, on boards that can.
    std::optional<tWaitMode> nextSampleWaitMode = {};
};

struct tTransferPlan {
    tMechanism mechanism = tMechanism::immediate;
    u64 bufferSize = 0; // scans; 0 when each scan is read by itself
    tWaitMode waitMode = tWaitMode::poll;
    tOverwriteMode overwriteMode = tOverwriteMode::forbidden; // of the buffer
    bool readsInProcess = false; // the process of the user takes the samples from the board itself

    bool isBuffered() const { return bufferSize != 0; }
};

// What the parts that transfer samples get to know of a task.
struct tTransfer {
    const tTransferPlan& plan;
    const tScanTiming& timing;
    const tInputTaskSettings& channels;
    u32 channelCount = 1, bytesPerScan = 0;
};

// When the board asks for a transfer.
tCondition getRequestCondition(const tInputTaskSettings& channels);
// The mechanism of a task whose user has not chosen one.
tMechanism selectTransferMechanism(const tTransferRequest& requested);

// If several settings conflict, the first conflict is reported.
tTransferPlan planTransfer(const tTransferRequest& requested, tStatus2& status);

}

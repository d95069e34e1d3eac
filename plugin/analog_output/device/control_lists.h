#pragma once
// What commits, starts, stops and uncommits an output task, in order. A step counts only when its primitive is
// reserved.

#include "framework/runtime/control_operation.h"

#include <span>

namespace nZVQLX100 {

enum class tOutputPart {
    // parts of both generations
    timingExpert,  // its own list
    timing,        // the timing controller
    groundRequest, // what the user has set
    dmaExpert,     // its own list
    userStream,
    kernelStream,
    // parts of the first generation
    ground,
    channels, // the DAC and the writer of each
    writers,
    dacTransfer,
    fifo,
    // parts of the second generation
    labRoute,
    dacs,
    sampleClockWait,
    immediateTransfer,
    interruptTransfer,
    dmaTransfer,
};

struct tOutputStep {
    enum tWhen { always, withDMA, withInterrupts };

    tOutputPart part;
    u32 kind;
    tWhen when = always;
};

struct tOutputControlLists {
    std::span<const tOutputStep> commit, start, stop, uncommit;
};

extern const tOutputControlLists kFirstGenerationLists, kSecondGenerationLists;

}

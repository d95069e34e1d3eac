#pragma once
// What commits, starts, stops and uncommits the transfers of a digital task, in order. A step counts only when its
// primitive is reserved.

#include "framework/runtime/control_operation.h"

#include <span>

namespace nZVQLX100 {

enum class tCDIOPart {
    fifo,
    interruptTransfer,
    immediateTransfer,
    dmaTransfer,
    userBuffer, // of the interrupt transfer
    dmaExpert,  // its own list
    extraLines, // lines that are watched, but are in no channel
    changeDetection,
};

struct tCDIOStep {
    tCDIOPart part;
    u32 kind;
};

struct tCDIOControlLists {
    std::span<const tCDIOStep> commit, start, stop, uncommit;
};

extern const tCDIOControlLists kDigitalInputLists, kDigitalOutputLists;

}

#pragma once
// What the kernel side knows of one analog-output task. The supervisors of its primitives share it.

#include "simulation/board.h"

#include <atomic>
#include <map>

namespace nSimulation {

struct tOutputTask {
    // What fills the FIFO.
    struct tFeed {
        u32 streamPrimitive;
        bool hasStarted = false;
    };

    // Gives the one task of a runtime.
    static std::shared_ptr<tOutputTask> of(u32 runtimeID);

    tBoard* board = nullptr;              // as soon as the settings of one primitive have named it
    std::map<u32, std::vector<u32>> dacs; // the channels of each primitive that has some
    std::vector<u32> fifoChannels;
    std::optional<tFeed> feed;           // while it is committed
    std::atomic<bool> isAborted = false; // nothing waits for the sample clock meanwhile
};

}

#pragma once
// One step of committing, starting, stopping or uncommitting a task: which primitive does what.

#include "framework/types.h"

namespace nZVMRL100 {

struct tControlOperation {
    static constexpr u32 kCommit = 1, kStart = 2, kStop = 3, kUncommit = 4;
    // These steps run before the primitives start, and after they have stopped.
    static constexpr u32 kPrepareStart = 4100, kFinishStop = 4101;

    u32 primitiveID = 0, kind = 0;

    friend bool operator==(const tControlOperation&, const tControlOperation&) = default;
};

}

using nZVMRL100::tControlOperation;

#pragma once
// The requests by which a task of analog input or output waits for its next sample clock.

#include "framework/types.h"

namespace nZVQLR100 {

struct tWaitRequest {
    static constexpr u32 kWait = 400;
    static constexpr u32 kSetTimeoutAndWait = 401; // u32 milliseconds
};

}

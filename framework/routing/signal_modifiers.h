#pragma once
// What happens to a signal on its way through a route.

#include "framework/types.h"

namespace nZVMRU220 {

struct tSignalModifiers {
    static constexpr u32 kNone = 0, kInverted = 2;
};

}

using nZVMRU220::tSignalModifiers;

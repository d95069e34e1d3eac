#pragma once
// Where a runtime primitive lives: the side of the driver, and the host when it is another machine.

#include "framework/types.h"

#include <string>

namespace nZVMRL100 {

struct tEnvironmentID {
    static constexpr u32 kProcess = 1; // the calling process
    static constexpr u32 kKernel = 2;  // the kernel-side component

    u32 kind = 0, number = 0;
    std::string hostName = {};

    friend auto operator<=>(const tEnvironmentID&, const tEnvironmentID&) = default;
};

}

using nZVMRL100::tEnvironmentID;

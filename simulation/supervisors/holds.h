#pragma once
// Where the numbers begin under which supervisors take the parts of a board that serve one task at a time. Each kind
// has 0x10000 numbers; those below the first are phases and requests.

#include "framework/types.h"

namespace nSimulation {

struct tFirstHold {
    enum : u32 {
        frequencyOutput = 0x10000,
        instrument = 0x20000,
        lineFilter = 0x30000,
        digitalUnit = 0x40000,
        calibrationPWM = 0x50000
    };
};

}

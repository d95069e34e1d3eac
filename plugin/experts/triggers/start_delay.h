#pragma once
// The time between a start trigger and the start itself. The board counts it in ticks of a timebase.

#include "framework/attributes/catalogue/common_values.h"
#include "plugin/support/f64k.h"

namespace nZVQLX100 {

using tDelayUnits = tDigitalWidthUnits;

struct tDelayCounter {
    f64k sampleRate, timebaseRate; // Hz; needed as far as the units of the delay need them
    u32 fewestTicks = 2, mostTicks = 4294967295;
};

struct tStartDelay {
    enum tFault { none, tooShort, tooLong };

    u32 ticks = 0;
    double delay = 0.0; // what the ticks come to; in case of a fault they are the limit
    tFault fault = none;
};

// Raises kTimebaseRateNeededForDelay when the delay needs a timebase whose rate is not known, kOutOfRange for unknown
// units.
tStartDelay countStartDelay(double delay, tDelayUnits units, const tDelayCounter& counter, tStatus2& status);

}

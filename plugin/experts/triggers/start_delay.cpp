#include "plugin/experts/triggers/start_delay.h"

#include "framework/status/catalogue/timing.h"
#include "plugin/support/rounding.h"

namespace nZVQLX100 {
namespace {

// Eight decimals count, so that 1e-6 s of a 100 MHz timebase are 100 ticks and not 101.
u32 ceilAfterEightDecimals(double value) { return ceilToU32(std::floor(value / 1e-8) * 1e-8); }

}

tStartDelay countStartDelay(double delay, tDelayUnits units, const tDelayCounter& counter, tStatus2& status) {
    if (units != tDelayUnits::seconds && units != tDelayUnits::samplePeriods && units != tDelayUnits::ticks)
        raise(status, kOutOfRange);
    double ticksPerSecond = 1.0, unitsPerSecond = 1.0;
    if (units != tDelayUnits::ticks) {
        if (!counter.timebaseRate.isKnown()) raise(status, kTimebaseRateNeededForDelay);
        ticksPerSecond = counter.timebaseRate.getValue(status);
    }
    if (units == tDelayUnits::samplePeriods) unitsPerSecond = counter.sampleRate.getValue(status);
    if (status.isFatal()) return {};

    const auto of = [&](u32 ticks, tStartDelay::tFault fault) {
        return tStartDelay{ticks, unitsPerSecond * ticks / ticksPerSecond, fault};
    };
    const double ticks = ticksPerSecond * delay / unitsPerSecond;
    if (!(ticks >= counter.fewestTicks)) return of(counter.fewestTicks, tStartDelay::tooShort);
    if (ticks > counter.mostTicks) return of(counter.mostTicks, tStartDelay::tooLong);
    return of(units == tDelayUnits::seconds ? ceilAfterEightDecimals(ticks) : floorWithToleranceToU32({ticks}),
              tStartDelay::none);
}

}

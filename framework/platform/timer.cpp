#include "framework/platform/timer.h"

#include "framework/status/catalogue/platform.h"

namespace {

constexpr auto kUnit = tTimerTimeUnit::nanoseconds;

}

void tTimer::setTimeout(u64 time, tTimerTimeUnit unit, tStatus2& status) {
    if (status.isFatal()) return;
    if (started) return raise(status, kWrongState);
    timeout = convertTimerUnits(time, unit, kUnit);
    if (timeout + 1 != 0) ++timeout; // the first count may come at once
}

void tTimer::start(tStatus2& status) {
    if (status.isFatal()) return;
    if (started) return raise(status, kWrongState);
    startTime = getClock().getCounter();
    started = true;
}

u64 tTimer::getTime(tTimerTimeUnit unit, const tStatus2& status) const {
    return status.isFatal() ? 0 : convertTimerUnits(getClock().getCounter(), kUnit, unit);
}

u64 tTimer::getElapsedTime(tTimerTimeUnit unit, tStatus2& status) const {
    if (status.isFatal() || !started) return 0;
    const u64 now = getClock().getCounter();
    if (now >= startTime) return convertTimerUnits(now - startTime, kUnit, unit);
    raise(status, kClockWentBack);
    return 0;
}

u64 tTimer::getRemainingTime(tTimerTimeUnit unit, tStatus2& status) const {
    if (status.isFatal()) return 0;
    const u64 elapsed = getElapsedTime(unit, status), wanted = convertTimerUnits(timeout, kUnit, unit);
    return wanted > elapsed ? wanted - elapsed : 0;
}

bool tTimer::isExpired(tStatus2& status) const { return status.isFatal() || getElapsedTime(kUnit, status) >= timeout; }

bool tTimer::waitUntilExpired(tStatus2& status) const {
    if (!started) {
        raise(status, kTimerNotStarted);
        return false;
    }
    while (!isExpired(status)) {
        if (!getClock().maySleep()) {
            raise(status, kWrongState);
            return false;
        }
        getClock().sleep(getRemainingTime(kUnit, status));
    }
    return true;
}

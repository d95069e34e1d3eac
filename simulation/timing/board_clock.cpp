#include "simulation/timing/board_clock.h"

namespace nSimulation {

tBoardTime tComputerClock::getNow() {
    const std::lock_guard guard(lock);
    iClock& current = getClock();
    const u64 counter = current.getCounter();
    if (clock == &current && counter > last) now += (counter - last) * kNanosecond;
    clock = &current;
    last = counter;
    return now;
}

tFixedTime tBoardClock::toTimestamp(tBoardTime moment) const {
    const double age = toSeconds(getNow() - moment);
    return getClock().getTime() + tFixedTime::fromSeconds(-age);
}

}

#include "simulation/timing/board_clock.h"

namespace nSimulation {

constexpr u64 kPerNanosecond = 1000;

tBoardTime tBoardClock::getNow() {

    const std::lock_guard guard(lock);
    iClock& current = getClock();
    const u64 counter = current.getCounter();
    if (clock == &current && counter > last) now += (counter - last) * kPerNanosecond;
    clock = &current;
    last = counter;
    return now;
}

tBoardTime tBoardClock::getOrigin() {
    getNow();
    const std::lock_guard guard(lock);
    return last * kPerNanosecond - now;
}

}

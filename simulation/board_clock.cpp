/*
 * Advances the board's time by what the clock in use has counted since the last call; a first
 * reading, a change of clock or a counter that has not risen adds nothing.
 */
#include "simulation/board_clock.h"

namespace nSimulation {

tBoardTime tBoardClock::getNow() {
    constexpr u64 perNanosecond = 1000;
    const std::lock_guard guard(lock);
    iClock& current = getClock();
    const u64 counter = current.getCounter();
    if (clock == &current && counter > last) now += (counter - last) * perNanosecond;
    clock = &current;
    last = counter;
    return now;
}

}

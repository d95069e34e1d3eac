#pragma once
// The board clock of a simulated digitizer, whose periods are counted from the moment the board was plugged in.

#include "simulation/timing/board_clock.h"

namespace nSimulation {

struct tCountClock {
    static constexpr u64 kMillisecond = 1'000'000'000; // in board time

    u64 kilohertz;

    // The last count that has come by that moment, and the first that comes at it or later.
    u64 getLastCount(tBoardTime time) const {
        return time / kMillisecond * kilohertz + time % kMillisecond * kilohertz / kMillisecond;
    }
    u64 getNextCount(tBoardTime time) const {
        return getLastCount(time) + (time % kMillisecond * kilohertz % kMillisecond != 0);
    }
    tBoardTime getTime(u64 count) const {
        return count / kilohertz * kMillisecond + count % kilohertz * kMillisecond / kilohertz;
    }
    double getSeconds(u64 count) const { return static_cast<double>(count) / (1e3 * static_cast<double>(kilohertz)); }
};

}

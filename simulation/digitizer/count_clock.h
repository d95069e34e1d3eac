#pragma once
// The board clock of a simulated digitizer, whose periods are counted from the moment the board was plugged in.

#include "simulation/timing/board_clock.h"

namespace nSimulation {

struct tCountClock {
    __extension__ using tWide = unsigned __int128;
    static constexpr u64 kSecond = 1'000'000'000'000, kHertz = 1'000'000; // in board time, and in the unit of the rate

    u64 microhertz;

    // The last count that has come by that moment, and the first that comes at it or later.
    u64 getLastCount(tBoardTime time) const { return static_cast<u64>(tWide{time} * microhertz / (kSecond * kHertz)); }
    u64 getNextCount(tBoardTime time) const {
        return static_cast<u64>((tWide{time} * microhertz + (kSecond * kHertz - 1)) / (kSecond * kHertz));
    }
    tBoardTime getTime(u64 count) const {
        return static_cast<tBoardTime>(tWide{count} * (kSecond * kHertz) / microhertz);
    }
    double getSeconds(u64 count) const {
        return static_cast<double>(count) / (static_cast<double>(microhertz) / kHertz);
    }
};

}

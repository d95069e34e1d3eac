#include "simulation/digital_signal.h"

#include <algorithm>

namespace nSimulation {

tDigitalSignal tDigitalSignal::clock(tBoardTime wantedPeriod, tBoardTime now) {
    tDigitalSignal signal;
    signal.period = wantedPeriod;
    signal.begin = now;
    return signal;
}

void tDigitalSignal::change(bool wanted, tBoardTime now) {
    if (period != 0) {
        const bool isHighNow = isHigh(now);
        *this = {};
        if (isHighNow) changes.push_back(0);
    }
    if ((changes.size() % 2 != 0) != wanted) changes.push_back(now);
}

bool tDigitalSignal::isHigh(tBoardTime time) const {
    if (period != 0) return time >= begin && (time - begin) % period < (period + 1) / 2;
    return (std::ranges::upper_bound(changes, time) - changes.begin()) % 2 != 0;
}

tBoardTime tDigitalSignal::findEdge(bool isRising, tBoardTime after, u64 count) const {
    if (period != 0) {
        const tBoardTime first = begin + (isRising ? 0 : (period + 1) / 2);
        const u64 passed = after < first ? 0 : (after - first) / period + 1;
        return first + (passed + count - 1) * period;
    }
    auto place = static_cast<std::size_t>(std::ranges::upper_bound(changes, after) - changes.begin());
    if ((place % 2 == 0) != isRising) ++place;
    place += 2 * (count - 1);
    return place < changes.size() ? changes[place] : kNever;
}

}

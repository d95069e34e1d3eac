#include "simulation/digital_signal.h"

#include <algorithm>

namespace nSimulation {

tDigitalSignal tDigitalSignal::clock(tBoardTime wantedPeriod, tBoardTime firstRise) {
    tDigitalSignal signal;
    signal.period = wantedPeriod;
    signal.begin = firstRise;
    return signal;
}

void tDigitalSignal::change(bool wanted, tBoardTime when) {
    if (period != 0) {
        const bool wasHigh = isHigh(when);
        *this = {};
        if (wasHigh) changes.push_back(0);
    }
    changes.erase(std::ranges::upper_bound(changes, when), changes.end());
    if ((changes.size() % 2 != 0) != wanted) changes.push_back(when);
}

// Only when that is at least half of what is kept, so that each change is moved once on average.
void tDigitalSignal::forgetBefore(tBoardTime time) {
    const std::size_t half = changes.size() / 4 * 2; // an even number, since the first change goes up
    if (half >= 64 && changes[half] < time) changes.erase(changes.begin(), changes.begin() + std::ptrdiff_t(half));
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

tDigitalSignal highFrom(double begin) {
    tDigitalSignal signal;
    signal.change(true, toBoardTime(begin));
    return signal;
}

tDigitalSignal highBetween(double begin, double end) {
    tDigitalSignal signal = highFrom(begin);
    signal.change(false, toBoardTime(end));
    return signal;
}

tDigitalSignal square(double hertz, double firstRise) {
    return tDigitalSignal::clock(toBoardTime(1.0 / hertz), toBoardTime(firstRise));
}

}

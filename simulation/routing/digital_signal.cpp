#include "simulation/routing/digital_signal.h"

#include <algorithm>

namespace nSimulation {

tDigitalSignal tDigitalSignal::clock(tBoardTime wantedPeriod, tBoardTime firstRise) {
    tDigitalSignal signal;
    signal.period = wantedPeriod;
    signal.begin = firstRise;
    return signal;
}

void tDigitalSignal::change(bool wanted, tBoardTime when) {
    if (period != 0 && when >= begin && isHigh(when)) changes.push_back(when - (when - begin) % period);
    period = 0;
    changes.erase(std::ranges::upper_bound(changes, when), changes.end());
    if ((changes.size() % 2 != 0) != wanted) changes.push_back(when);
}

// Only when that is at least half of what is kept, so that each change is moved once on average.
void tDigitalSignal::forgetBefore(tBoardTime time) {
    const std::size_t half = changes.size() / 4 * 2; // an even number, since the first change goes up
    if (half >= 64 && changes[half] < time) changes.erase(changes.begin(), changes.begin() + std::ptrdiff_t(half));
}

void tDigitalSignal::continueWith(const tDigitalSignal& other, tBoardTime when) {
    const bool isNowHigh = other.isHigh(when);
    change(isNowHigh, when);
    changes.insert(changes.end(), std::ranges::upper_bound(other.changes, when), other.changes.end());
    if (other.period == 0) return;
    if (isNowHigh && when >= other.begin) changes.push_back(other.findClockEdge(false, when, 1));
    begin = other.findClockEdge(true, when, 1);
    end = other.end;
    period = begin == kNever ? 0 : other.period;
}

tDigitalSignal tDigitalSignal::filtered(tBoardTime width) const {
    tDigitalSignal output;
    const bool passesClock = period / 2 >= width && begin < end;
    for (std::size_t i = 0; i < changes.size(); ++i) {
        if (changes[i] == 0 || i + 1 == changes.size() || changes[i + 1] - changes[i] >= width)
            output.change(i % 2 == 0, changes[i] == 0 ? 0 : changes[i] + width);
    }
    if (!passesClock) return output;
    output.period = period;
    output.begin = begin + width;
    if (end == kNever) return output;
    const tBoardTime intoPeriod = (end - begin) % period; // the stop may have cut the last pulse short
    output.end = end + width - (intoPeriod < width ? intoPeriod : 0);
    return output;
}

bool tDigitalSignal::isHigh(tBoardTime time) const {
    if (period != 0 && time >= begin) return time < end && (time - begin) % period < (period + 1) / 2;
    return (std::ranges::upper_bound(changes, time) - changes.begin()) % 2 != 0;
}

tBoardTime tDigitalSignal::findEdge(bool isRising, tBoardTime after, u64 count) const {
    auto place = static_cast<std::size_t>(std::ranges::upper_bound(changes, after) - changes.begin());
    if ((place % 2 == 0) != isRising) ++place;
    const u64 left = place < changes.size() ? (changes.size() - place + 1) / 2 : 0;
    if (count <= left) return changes[place + 2 * (count - 1)];
    return period != 0 ? findClockEdge(isRising, after, count - left) : kNever;
}

tBoardTime tDigitalSignal::findClockEdge(bool isRising, tBoardTime after, u64 count) const {
    if (after >= end) return kNever;
    const tBoardTime offset = isRising ? 0 : (period + 1) / 2, first = begin + offset;
    const u64 passed = after < first ? 0 : (after - first) / period + 1;
    const tBoardTime rise = begin + (passed + count - 1) * period;
    return rise < end ? std::min(rise + offset, end) : kNever;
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

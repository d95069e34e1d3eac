#include "simulation/routing/digital_signal.h"

#include <algorithm>

namespace nSimulation {
namespace {

constexpr std::size_t kAlwaysKept = 16; // runs

}

u64 tDigitalSignal::tRun::countUntil(tBoardTime time) const {
    if (period == 0) return count;
    const tBoardTime passed = time - first;
    return std::min(count, passed / period * 2 + (passed % period < firstHalf ? 1 : 2));
}

tDigitalSignal::tRun tDigitalSignal::tRun::startingAt(u64 index) const {
    return {before + index, getTime(index), count == kEndless ? kEndless : count - index, period,
            index % 2 == 0 ? firstHalf : period - firstHalf};
}

tDigitalSignal tDigitalSignal::clock(tBoardTime period, tBoardTime firstRise) {
    tDigitalSignal signal;
    if (period != 0) signal.runs.push_back({0, firstRise, kEndless, period, (period + 1) / 2});
    return signal;
}

void tDigitalSignal::change(bool wanted, tBoardTime when) {
    while (!runs.empty() && runs.back().first > when) runs.pop_back();
    if (!runs.empty()) runs.back().count = runs.back().countUntil(when);
    if (const u64 total = getTotal(); (total % 2 != 0) != wanted) runs.push_back({total, when});
}

void tDigitalSignal::append(tRun run, tBoardTime first) {
    run.before = getTotal();
    run.first = first;
    runs.push_back(run);
}

void tDigitalSignal::continueWith(const tDigitalSignal& other, bool isInverted, tBoardTime when, tBoardTime otherWhen) {
    const u64 passed = other.countChanges(otherWhen);
    change((passed % 2 != 0) != isInverted, when);
    if (passed == other.getTotal()) return;
    for (auto run = other.findRun(passed + 1); run != other.runs.end(); ++run) {
        const tRun rest = run->startingAt(passed - std::min(passed, run->before));
        append(rest, when + (rest.first - otherWhen));
    }
}

void tDigitalSignal::continueFiltered(const tDigitalSignal& input, tBoardTime width, tBoardTime when) {
    change(isHigh(when), when);
    for (u64 number = std::max<u64>(input.countChanges(when), 1); number <= input.getTotal(); ++number) {
        const tBoardTime begin = input.findChange(number);
        if (input.findChange(number + 1) - begin >= width) change(number % 2 != 0, std::max(begin + width, when));

        // After a whole period of a clock, the rest of it either passes as it is or changes nothing any more. Its last
        // change depends on what follows.
        const tRun& run = *input.findRun(number);
        if (number < run.before + 2 || number + 1 >= run.before + run.count || begin <= when) continue;
        tRun rest = run.startingAt(number - run.before);
        if (rest.count != kEndless) --rest.count;
        if (std::min(run.firstHalf, run.period - run.firstHalf) >= width) append(rest, rest.first + width);
        if (rest.count == kEndless) return;
        number += rest.count;
    }
}

// It forgets half of its runs at a time, so that each one is moved once on average.
void tDigitalSignal::forgetBefore(tBoardTime time) {
    const std::size_t half = runs.size() / 2;
    if (half >= kAlwaysKept && runs[half].first <= time) runs.erase(runs.begin(), runs.begin() + std::ptrdiff_t(half));
}

void tDigitalSignal::reserve() { runs.reserve(2 * kAlwaysKept + 4); }

u64 tDigitalSignal::countChanges(tBoardTime time) const {
    if (runs.empty()) return 0;
    const auto next = runs.back().first <= time ? runs.end() : std::ranges::upper_bound(runs, time, {}, &tRun::first);
    return next == runs.begin() ? next->before : next[-1].before + next[-1].countUntil(time);
}

std::vector<tDigitalSignal::tRun>::const_iterator tDigitalSignal::findRun(u64 number) const {
    if (runs.back().before < number) return runs.end() - 1;
    const auto next = std::ranges::lower_bound(runs, number, {}, &tRun::before);
    return next == runs.begin() ? next : next - 1;
}

tBoardTime tDigitalSignal::findChange(u64 number) const {
    if (number > getTotal()) return kNever;
    const tRun& run = *findRun(number);
    return run.getTime(number > run.before ? number - run.before - 1 : 0);
}

tBoardTime tDigitalSignal::findEdge(bool isRising, tBoardTime after, u64 count) const {
    const u64 passed = countChanges(after);
    return findChange(passed + 2 * count - ((passed % 2 == 0) == isRising));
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

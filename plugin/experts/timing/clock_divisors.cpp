#include "plugin/experts/timing/clock_divisors.h"

#include <algorithm>

namespace nZVQLX100 {

tTimebaseDivisors findTimebases(tTimebaseDivisors all, const f64k& masterRate, const f64k& rate, double smallestDivisor,
                                double largestDivisor) {
    if (all.empty() || !rate.isKnown()) return all;
    if (!masterRate.isKnown()) return all.first(1);
    const double master = masterRate.getValueOr(0.0);
    const tTolerantValue wanted{rate.getValueOr(0.0)};
    const auto isTooSlow = [&](u32 timebase) { return wanted.isGreater(master / (timebase * smallestDivisor)); };
    const auto isTooFast = [&](u32 timebase) { return wanted.isLess(master / (timebase * largestDivisor)); };

    // the fast ones stand in front
    const auto begin = std::ranges::find_if_not(all, isTooFast),
               end = std::ranges::find_if(begin, all.end(), isTooSlow);
    if (begin != end) return {begin, end};
    return begin == all.begin() ? all.first(1) : tTimebaseDivisors(begin - 1, begin);
}

tDivisor chooseDivisor(double ratio, const tDivisorLimits& limits) {
    const u32 wanted = limits.round(ratio);
    tDivisor divisor{std::clamp(wanted, limits.smallest, std::max(limits.smallest, limits.largest)),
                     tDivisor::tFit::inside, 0};
    // a rounded number may have been too large for its type already
    if (wanted > divisor.value || ratio >= divisor.value + 1.0) divisor.fit = tDivisor::tFit::aboveLargest;
    if (wanted < divisor.value) divisor.fit = tDivisor::tFit::belowSmallest;
    if (limits.step == 0) return divisor;

    divisor.factor = std::max(divisor.value / limits.step, 1u);
    if (!limits.factors.empty()) {
        const auto greater = std::ranges::upper_bound(limits.factors, divisor.factor);
        divisor.factor = greater == limits.factors.begin() ? *greater : greater[-1];
    }
    divisor.value = divisor.factor * limits.step;
    return divisor;
}

}

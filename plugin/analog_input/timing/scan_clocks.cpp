/*
 * Works out the rates, delays and divisors of the sample and convert clocks, and judges whether a
 * scan fits between two sample clocks. All results pass through one tScanClocks. limitRates comes
 * first, because the other steps read its limits; findConvertTimebases and limitSampleRate build
 * on them. chooseDelay has to run before chooseConvertDivisor, which may need the delay to propose
 * a rate. The judging functions change nothing and expect the chosen values to be in place. A rate
 * or delay may be unknown, for instance under an external clock, and then the checks that need it
 * are skipped or a usual value stands in.
 */
#include "plugin/analog_input/timing/scan_clocks.h"

#include <algorithm>
#include <cmath>

#include "framework/attributes/catalogue/common_values.h"
#include "framework/status/catalogue/timing.h"

namespace nZVQLX100 {
namespace {

// How long the converter gets beyond what it needs, as long as there is time. Accessories get more.
constexpr double kSpareTime = 1e-5, kSpareTimeOfAccessories = 2e-5;

double getUsualDelay(const tScanClocks& clocks) { return clocks.usualDelay / clocks.masterRate; }
double getSettlingTime(const tScanClocks& clocks) { return 1.0 / clocks.masterRate; }
bool hasAccessory(const tScanClocks& clocks) { return clocks.scan.accessory.kind != tAccessoryTiming::none; }

// As conversions a second; 0 when there is no filter to wait for.
double getFilteredRate(const tScanClocks& clocks) {
    return clocks.scan.isFiltered && clocks.scan.channels > 1 ? clocks.input.filteredRate : 0.0;
}

// In seconds, as far as it was given in seconds.
f64k getGivenDelay(const tScanClocks& clocks) {
    // A wanted delay in ticks gives an unknown result, as its length depends on a timebase not yet
    // chosen. It still takes precedence over the accessory's first delay.
    if (clocks.wantedDelay.isKnown())
        return clocks.delayUnits == tDigitalWidthUnits::seconds ? clocks.wantedDelay : f64k();
    const double delay = clocks.scan.accessory.firstDelay;
    return delay != 0.0 ? f64k(delay) : f64k();
}

// From the sample clock until the last channel is done.
double getScanDuration(const tScanClocks& clocks, double delay, double convertPeriod) {
    // Four channels have three periods between them: a delay of 5 us and a period of 10 us give 35
    // us, plus one master tick. `channels` is unsigned and must be at least 1, or the subtraction
    // wraps.
    return delay + (clocks.scan.channels - 1) * convertPeriod + getSettlingTime(clocks);
}

// A clock that divides the timebase can't be faster than the rate.
double roundToDividedRate(double rate, double timebaseRate) {
    // The divisor is rounded up, so the rate comes out lower: 30 kHz from 100 kHz gives 3.33, then
    // 4, and so 25 kHz. The lower bound of 1 keeps the division valid.
    return timebaseRate / std::max(roundUp(timebaseRate / rate), 1u);
}

// Not known when one channel has to wait for its track-and-hold alone.
f64k proposeRateForTrackAndHold(const tScanClocks& clocks) {
    if (clocks.scan.channels < 2) return {};
    const double spare = clocks.scan.accessory.convertPeriod == 0.0 ? 0.0 : kSpareTimeOfAccessories;
    // With a highest rate of 100 kHz the spare time makes 10 us into 30 us, or 33.3 kHz. Four
    // channels at 10 kHz need 40 kHz, and the faster rate wins.
    return std::max(1.0 / (1.0 / clocks.highestConvertRate + spare), *clocks.sampleRate * clocks.scan.channels);
}

// A convert rate that leaves the converter time to spare, if the sample clock does. A halved one leaves time to read
// the samples before the next scan.
f64k proposeConvertRate(const tScanClocks& clocks, const f64k& delay, bool isHalved) {
    if (clocks.scan.accessory.kind == tAccessoryTiming::trackAndHold) return proposeRateForTrackAndHold(clocks);
    const u32 channels = clocks.scan.channels;
    const double shortest = 1.0 / clocks.highestConvertRate, filteredRate = getFilteredRate(clocks);
    const double spare = hasAccessory(clocks) && channels > 1 ? kSpareTimeOfAccessories : kSpareTime;
    if (!clocks.sampleRate.isKnown())
        return 1.0 / std::max(shortest + spare, filteredRate != 0.0 ? 1.0 / filteredRate : 0.0);

    // Example: a sample period of 100 us and 4 channels allow 25 us each, or 12.5 us when halved.
    // A shortest period of 4 us with 10 us to spare asks for 14 us, and the smaller value is
    // taken.
    const double samplePeriod = 1.0 / *clocks.sampleRate, part = isHalved ? 0.5 : 1.0;
    double period =
        std::min(samplePeriod / channels * part, filteredRate != 0.0 ? 1.0 / filteredRate : shortest + spare);
    const double firstDelay = delay.getValueOr(getUsualDelay(clocks));
    // If the delay leaves too little room, the rest of the sample period is shared among the gaps
    // between channels. With a 60 us delay, 4 channels at 14 us take over 102 us of 100 us, so
    // each gap gets about 13.3 us. The 1e-12 absorbs rounding errors.
    if (getScanDuration(clocks, firstDelay, period) >= samplePeriod + 1e-12)
        period = (samplePeriod - firstDelay - getSettlingTime(clocks)) / std::max(channels - 1, 1u) * part;
    // These lower bounds also catch a negative period, which arises when the delay is longer than
    // the sample period.
    return 1.0 / std::max({period, kFewestInputTicks / clocks.masterRate, hasAccessory(clocks) ? shortest : 0.0});
}

double chooseConvertRate(const tScanClocks& clocks) {
    const double highest = clocks.highestConvertRate;
    const bool isSampleRateKnown = clocks.sampleRate.isKnown();
    const tTolerantValue samplePeriod{1.0 / *clocks.sampleRate};
    // Halving is given up when the sample period is no longer than the delay and all conversions
    // at full speed: 5 us and 4 channels at 250 kHz need 21 us, so a period of 20 us is not
    // halved.
    const bool isHalved =
        clocks.isSinglePoint &&
        (!isSampleRateKnown || samplePeriod.isGreater(*clocks.convertDelay + clocks.scan.channels / highest));
    const double proposed = proposeConvertRate(clocks, clocks.convertDelay, isHalved).getValueOr(highest);
    // A rate above the highest is kept if the known sample rate demands it, so that
    // judgeConvertRate can report it. Otherwise nothing demands it, and it is capped.
    return isSampleRateKnown && !isHalved ? proposed : std::min(proposed, highest);
}

}

void limitRates(tScanClocks& clocks) {
    const u32 channels = clocks.scan.channels;
    const double ticks = channels < 2 ? clocks.input.sameChannelTicks : clocks.input.nextChannelTicks;
    // 20 MHz and 80 ticks give 250 kHz, and 62.5 kHz for a scan of four channels.
    clocks.highestConvertRate = clocks.masterRate / ticks;
    clocks.highestSampleRate = clocks.masterRate / (ticks * channels);

    tAccessoryTiming& accessory = clocks.scan.accessory;
    const bool takesTime = accessory.extraTime != 0.0 || accessory.firstDelay != 0.0;
    // Clearing the accessory makes hasAccessory false in all later steps too, so a single channel
    // without extra time is treated as if nothing stood before the input.
    if (channels < 2 && !takesTime) accessory = {};
    if (!hasAccessory(clocks)) return;

    // A convert period of 0 makes the quotient infinite, so the converter's own limit stays.
    clocks.highestConvertRate = std::min(clocks.highestConvertRate, 1.0 / accessory.convertPeriod);
    // Two limits arise: exceeding this one is judged more severely than exceeding
    // highestSampleRate. With 10 us and 4 channels this one is 25 kHz, but the other, with 20 us
    // to spare per channel, is 8.3 kHz.
    clocks.sampleRateLimit = clocks.highestConvertRate / channels;
    const double period = 1.0 / clocks.highestConvertRate;
    if (channels > 1 && accessory.convertPeriod != 0.0)
        clocks.highestSampleRate = 1.0 / ((period + kSpareTimeOfAccessories) * channels);
    else if (takesTime)
        clocks.highestSampleRate = 1.0 / ((channels - 1) * period + accessory.firstDelay + accessory.extraTime);
    else
        clocks.highestSampleRate = clocks.sampleRateLimit;
}

double getFastestSampleRate(const tScanClocks& clocks) {
    const double period = 1.0 / clocks.highestConvertRate;
    const double delay = getGivenDelay(clocks).getValueOr(getUsualDelay(clocks));
    // The delay counts only when it is longer than a convert period: 4 channels at 4 us take 16
    // us, and a delay of 5 us makes that 21 us.
    return 1.0 / (clocks.scan.channels * period + (tTolerantValue{delay}.isGreater(period) ? delay : 0.0));
}

tTimebaseDivisors findConvertTimebases(const tScanClocks& clocks, tTimebaseDivisors all) {
    const f64k delay = getGivenDelay(clocks);
    f64k rate = clocks.wantedConvertRate;
    // With a wanted divisor the rate follows from the timebase, so no rate is passed on to narrow
    // the choice.
    if (clocks.wantedDivisor)
        rate = {};
    else if (!rate.isKnown())
        rate = proposeConvertRate(clocks, delay, clocks.isSinglePoint);
    const auto candidates = findTimebases(all, clocks.masterRate, rate, kFewestInputTicks, kMostInputTicks);
    const f64k delayRate = delay.isKnown() ? f64k(1.0 / *delay) : f64k();
    // Searches among the first candidates only, so what remains suits both the rate and the delay.
    // The delay is expressed as a rate: 5 us becomes 200 kHz.
    return findTimebases(candidates, clocks.masterRate, delayRate, kFewestInputTicks, kMostInputTicks);
}

void limitSampleRate(tScanClocks& clocks, double timebaseRate) {
    double delay = clocks.usualDelay / timebaseRate, convertPeriod = getSettlingTime(clocks);
    if (!clocks.hasExternalConvertClock) {
        // Takes the number as ticks at first; the next line replaces the result if the delay was
        // given in seconds.
        if (clocks.wantedDelay.isKnown()) delay = *clocks.wantedDelay / timebaseRate;
        delay = getGivenDelay(clocks).getValueOr(delay);
        if (clocks.wantedDivisor)
            convertPeriod = *clocks.wantedDivisor / timebaseRate;
        else if (clocks.wantedConvertRate.isKnown())
            convertPeriod = 1.0 / *clocks.wantedConvertRate;
    }
    // Can only lower the limit, so it has to follow limitRates, which overwrites it when there is
    // an accessory.
    clocks.sampleRateLimit = std::min(clocks.sampleRateLimit, 1.0 / getScanDuration(clocks, delay, convertPeriod));
}

bool isTimebaseNeededForDelay(const tScanClocks& clocks) {
    return clocks.delayUnits == tDigitalWidthUnits::seconds || getGivenDelay(clocks).isKnown();
}

tDivisor::tFit chooseDelay(tScanClocks& clocks) {
    const double rate = *clocks.convertTimebaseRate;
    double ticks = clocks.wantedDelay.getValueOr(clocks.usualDelay);
    // A delay in seconds, wanted or from the accessory, replaces the ticks read above.
    if (const f64k given = getGivenDelay(clocks); given.isKnown()) ticks = *given * rate;
    tDivisorLimits limits = kInputDivisors;
    if (clocks.delayUnits == tDigitalWidthUnits::seconds) {
        // Cuts the delay to whole steps of 10 ns and then rounds the ticks up: 1.2346 us becomes
        // 1.23 us, which at 20 MHz is 24.6 ticks and so 25. The small offsets keep a value just
        // beside a whole number from slipping to the next step.
        const double counted = std::floor(ticks / rate * 1e8 + 1e-7) / 1e8; // tens of nanoseconds
        ticks = counted * rate;
        limits.round = [](double wanted) { return ceilToU32(wanted - 1e-8); };
    }
    const tDivisor chosen = chooseDivisor(ticks, limits);
    clocks.delayTicks = chosen.value;
    // Computed back from the chosen ticks, so later steps see the delay that is really set, not
    // the wanted one.
    clocks.convertDelay = clocks.convertTimebaseRate.isKnown() ? f64k(chosen.value / rate) : f64k();
    return chosen.fit;
}

tDivisor::tFit chooseConvertDivisor(tScanClocks& clocks) {
    const double rate = *clocks.convertTimebaseRate;
    // A wanted divisor is taken as it is and counts as inside. Without one, a wanted rate comes
    // next, and a proposed rate last.
    tDivisor chosen{clocks.wantedDivisor.value_or(0), tDivisor::tFit::inside, 0};
    if (!clocks.wantedDivisor) {
        const f64k& wanted = clocks.wantedConvertRate;
        chosen = chooseDivisor(rate / (wanted.isKnown() ? *wanted : chooseConvertRate(clocks)), kInputDivisors);
    }
    clocks.convertDivisor = chosen.value;
    setConvertRate(clocks, clocks.convertTimebaseRate.isKnown() ? f64k(rate / chosen.value) : f64k());
    return chosen.fit;
}

void setConvertRate(tScanClocks& clocks, const f64k& rate) {
    clocks.convertRate = rate;
    const bool isWanted = clocks.wantedDivisor || clocks.wantedConvertRate.isKnown();
    // Replaces the limit instead of lowering it, and only for a rate the user asked for: 50 kHz
    // over 4 channels gives 12.5 kHz.
    if (isWanted && rate.isKnown() && hasAccessory(clocks)) clocks.sampleRateLimit = *rate / clocks.scan.channels;
}

i32 judgeConvertRate(const tScanClocks& clocks) {
    if (!clocks.convertRate.isKnown()) return 0;
    const tTolerantValue rate{*clocks.convertRate};
    const double rateOfSeveral = clocks.masterRate / clocks.input.nextChannelTicks,
                 filteredRate = getFilteredRate(clocks);
    // What the last channel of a scan gets, until the next one starts.
    tTolerantValue lastPeriod{std::numeric_limits<double>::infinity()};
    // At 20 kHz, 4 channels converted at 100 kHz use 30 of 50 us, which leaves 20 us for the last
    // one. With an unknown sample rate the period stays infinite and passes both tests.
    if (clocks.sampleRate.isKnown())
        lastPeriod.value = 1.0 / *clocks.sampleRate - (clocks.scan.channels - 1) / rate.value;

    // The first match wins, so the tests have to stay in this order, from settling to filter.
    if (rate.isGreater(rateOfSeveral) || lastPeriod.isLess(1.0 / rateOfSeveral)) return kAboveSettlingRate;
    if (rate.isGreater(clocks.highestConvertRate) || lastPeriod.isLess(1.0 / clocks.highestConvertRate))
        return kAboveSpecifiedRate;
    return filteredRate != 0.0 && rate.isGreater(filteredRate) ? kAboveFilteredRate : 0;
}

f64k getExceededScanRate(const tScanClocks& clocks) {
    if (!clocks.sampleRate.isKnown() || !clocks.convertRate.isKnown()) return {};
    double highest = 1.0 / getScanDuration(clocks, *clocks.convertDelay, 1.0 / *clocks.convertRate);
    // The sample clock divides its timebase, so the highest rate reported is one it can really
    // reach.
    if (clocks.sampleTimebaseRate.isKnown()) highest = roundToDividedRate(highest, *clocks.sampleTimebaseRate);
    // Otherwise the limit of the accessories is the lower one, and judgeSampleRate speaks of that.
    const bool isJudgedHere = !hasAccessory(clocks) || tTolerantValue{clocks.sampleRateLimit}.isGreater(highest);
    const bool isExceeded = tTolerantValue{*clocks.sampleRate}.isGreater(highest);
    return isJudgedHere && isExceeded ? f64k(highest) : f64k();
}

i32 judgeSampleRate(const tScanClocks& clocks) {
    // Reads the sample rate without a test, so call this only when the rate is known.
    const tTolerantValue rate{*clocks.sampleRate};
    if (rate.isGreater(clocks.sampleRateLimit)) return hasAccessory(clocks) ? kSampleRateTooHigh : kAboveSettlingRate;
    return rate.isGreater(clocks.highestSampleRate) ? kAboveSpecifiedRate : 0;
}

double getHighestSettableRate(const tScanClocks& clocks) {
    if (hasAccessory(clocks) || !clocks.sampleTimebaseRate.isKnown()) return clocks.highestSampleRate;
    const double timebaseRate = *clocks.sampleTimebaseRate;
    // Capping first keeps the divisor from falling below kFewestInputTicks. A highest rate of 300
    // kHz from 1 MHz then becomes 250 kHz, if that cap is not lower.
    return roundToDividedRate(std::min(timebaseRate / kFewestInputTicks, clocks.highestSampleRate), timebaseRate);
}

}

#include "plugin/digitizer/processing/osp_rules.h"

#include "plugin/digitizer/builders/conversions.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace nZVHSDE4QLR100 {
namespace {

// Halves go up.
i32 toWord(double value) { return truncateTo<i32>(std::floor(value + 0.5)); }

}

tWord48 splitWord48(double fraction) {
    const i64 word = truncateTo<i64>(std::floor(0x1p48 * fraction + 0.5));
    return {static_cast<u32>(word >> 32), static_cast<u32>(word)};
}

tWord48 computeFrequencyWord(double frequency, double clockRate) {
    return splitWord48(std::abs(std::remainder(frequency, clockRate)) / clockRate);
}

i32 computePhaseWord(double degrees) { return toWord(degrees / 360.0 * 65536.0); }

tDecimation splitDecimation(double ratio) {
    constexpr u32 kLargestCicDecimation = 1024, kLargestFirstStage = 8;
    // The final stage halves the rate.
    const auto rest = static_cast<u32>(std::max(truncateTo<i32>(ratio * 0.5 + 1e-12), 0));
    if (rest == 0) return {1, 1, 1};
    if (rest < 6) return {1, rest, 2};
    for (u32 firstStage = 2; firstStage <= kLargestFirstStage; firstStage *= 2)
        if (rest <= kLargestCicDecimation * firstStage) return {rest / firstStage, firstStage, 2};
    return {kLargestCicDecimation, kLargestFirstStage, 2};
}

// The numerators grow at least as the Fibonacci numbers do, so the loop ends within 70 terms.
tFraction approximateByFraction(double ratio) {
    constexpr u64 kLargest = (u64{1} << 47) - 1;
    constexpr double kNegligible = 1.0 / kLargest;
    if (!(ratio > 1.0)) return {};
    if (ratio >= kLargest) return {kLargest, 1};

    tFraction best{1, 0}, previous{0, 1};
    for (double rest = ratio;; rest = 1.0 / rest) {
        const auto term = static_cast<u64>(rest + kNegligible);
        if (term > (kLargest - previous.numerator) / best.numerator) return best;
        previous = std::exchange(
            best, {best.numerator * term + previous.numerator, best.denominator * term + previous.denominator});
        rest -= static_cast<double>(term);
        if (rest <= kNegligible) return best;
    }
}

u32 computeCicShift(u32 decimation) {
    const double headroom = std::pow(1024.0, 5.0) / std::pow(decimation, 5.0);
    return static_cast<u32>(truncateTo<i32>(std::floor(std::log10(headroom) / std::log10(2.0))));
}

u32 toCoefficientWord(double coefficient) { return static_cast<u32>(toWord((0x1p17 - 1.0) * coefficient)); }

std::size_t compactHalfBand(std::span<double> coefficients) {
    std::size_t kept = 0;
    for (std::size_t i = 0; i < coefficients.size(); ++i)
        if (i % 2 == 0 || i + 1 == coefficients.size()) coefficients[kept++] = coefficients[i];
    return kept;
}

double computeGroupDelay(const tFilterChain& chain) {
    constexpr double kResamplerDelay = 9.5; // samples
    const auto delayOfFir = [](u32 taps) { return (taps - 1) / 2; };
    const double finalStageRate = chain.decimation.finalStage * chain.iqRate;
    const double firstStageRate = finalStageRate * chain.decimation.firstStage;
    const double cicRate = firstStageRate * chain.decimation.cic;

    double delay = 0.0;
    if (chain.firstStageTaps) delay += delayOfFir(*chain.firstStageTaps) / firstStageRate;
    if (chain.finalStageTaps) delay += delayOfFir(*chain.finalStageTaps) / finalStageRate;
    if (chain.isCicOn) delay += (chain.decimation.cic - 1) * 2.5 / cicRate;
    if (chain.resamplingRatio) delay += kResamplerDelay / (cicRate * *chain.resamplingRatio);
    return delay;
}

tGainAndOffsetWords computeGainAndOffsetWords(const tChannelScaling& channel) {
    const double rangeError = channel.actualRange / channel.attenuation / channel.nominalRange;
    const double offsetError = channel.actualOffset - channel.nominalOffset;
    const double gain = channel.isCalibratedOnBoard ? channel.gain * rangeError : channel.gain;
    const double offset =
        channel.isCalibratedOnBoard ? offsetError * channel.gain + channel.offset : channel.offset / rangeError;
    return {toWord(0x1p16 * gain), toWord(0x1p17 * (offset / channel.attenuation / (channel.nominalRange * 0.5)))};
}

u32 computeTriggerLevelWord(u32 thresholdCode, bool isMixed, bool isMagnitude, u32 deviceVariant) {
    const double amplitude = isMixed ? 0.5 : 1.0;
    const double scale = isMagnitude ? amplitude * amplitude * 2.0 : amplitude;
    return static_cast<u32>(static_cast<u64>(thresholdCode * scale * (deviceVariant > 1 ? 0x1p15 : 1.0) + 0.5));
}

i16 chooseTimebaseDivisor(std::span<const i16> table, double highestRate, double iqRate) {
    const auto above = std::ranges::upper_bound(table, truncateTo<i16>(highestRate / iqRate));
    return above == table.begin() ? table.front() : above[-1];
}

}

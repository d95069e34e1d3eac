#include "plugin/digitizer/calibration/signal_analysis.h"

#include <cmath>
#include <complex>
#include <numbers>
#include <vector>

namespace nZVHSDC4QLR100 {
namespace {

// In four partial sums, so that an addition does not wait for the one before it.
template <class Term> double sumOf(std::size_t count, Term term) {
    double a = 0, b = 0, c = 0, d = 0;
    const std::size_t grouped = count - count % 4;
    for (std::size_t i = 0; i < grouped; i += 4) {
        a += term(i);
        b += term(i + 1);
        c += term(i + 2);
        d += term(i + 3);
    }
    for (std::size_t i = 0; i < count % 4; ++i) a += term(grouped + i);
    return (a + b) + (c + d);
}

template <class Term> double meanOf(std::size_t count, Term term) {
    return count == 0 ? 0.0 : sumOf(count, term) / static_cast<double>(count);
}

}

double peakToPeak(const tCachedArray& buffer, u32 count, tStatus2& status) {
    const auto measure = [](auto samples) {
        if (samples.empty()) return 0.0;
        const auto [lowest, highest] = std::ranges::minmax(samples);
        return static_cast<double>(highest) - static_cast<double>(lowest);
    };
    if (status.isNotFatal() && buffer.getElementSize() == sizeof(double))
        return measure(std::span(buffer.data<double>(), std::min(count, buffer.getCount())));
    return withSamples(buffer, count, status, measure);
}

template <class Sample> double meanOfSamples(std::span<const Sample> samples) {
    return meanOf(samples.size(), [&](std::size_t i) { return static_cast<double>(samples[i]); });
}

double meanOfValues(std::span<const double> values) { return meanOfSamples(values); }

template <class Sample> double meanSquareDeviation(std::span<const Sample> samples, double mean) {
    return meanOf(samples.size(), [&](std::size_t i) { return (samples[i] - mean) * (samples[i] - mean); });
}

std::optional<tFittedLine> fitLine(std::span<const i16> x, std::span<const i16> y) {
    const std::size_t count = std::min(x.size(), y.size());
    if (std::ranges::all_of(x.first(count), [&](i16 value) { return value == x[0]; })) return {};
    const double sumX = sumOf(count, [&](std::size_t i) { return x[i]; });
    const double sumY = sumOf(count, [&](std::size_t i) { return y[i]; });
    const double sumXX = sumOf(count, [&](std::size_t i) { return x[i] * x[i]; });
    const double sumXY = sumOf(count, [&](std::size_t i) { return x[i] * y[i]; });
    const auto n = static_cast<double>(count);
    const double determinant = n * sumXX - sumX * sumX;
    if (determinant == 0) return {};
    return tFittedLine{(n * sumXY - sumY * sumX) / determinant, (sumXX * sumY - sumXY * sumX) / determinant};
}

template <class Sample> std::optional<double> estimateToneFrequency(std::span<const Sample> samples,
                                                                    double samplePeriod, double nominalFrequency) {
    constexpr std::size_t kBlock = 5000;
    constexpr double kTurn = 2 * std::numbers::pi;
    if (samplePeriod == 0) return {};
    std::vector<double> cosine(kBlock), sine(kBlock);
    for (std::size_t k = 0; k < kBlock; ++k) {
        const double angle = kTurn * static_cast<double>(k) * samplePeriod * nominalFrequency;
        cosine[k] = std::cos(angle);
        sine[k] = std::sin(angle);
    }

    std::complex<double> previous, rotation;
    for (; samples.size() >= kBlock; samples = samples.subspan(kBlock)) {
        const std::complex phasor(sumOf(kBlock, [&](std::size_t k) { return samples[k] * cosine[k]; }),
                                  sumOf(kBlock, [&](std::size_t k) { return samples[k] * sine[k]; }));
        rotation += phasor * std::conj(previous);
        previous = phasor;
    }
    const double frequency = nominalFrequency - std::arg(rotation) * (1 / samplePeriod) / kBlock / kTurn;
    return frequency > 0 ? std::optional(frequency) : std::nullopt;
}

template <class Sample>
double fitExponentialAmplitude(std::span<const Sample> samples, double samplePeriod, double timeConstant) {
    const double decay = std::exp(-samplePeriod / timeConstant), n = static_cast<double>(samples.size());
    const double sumOfWeights = (1 - std::pow(decay, n)) / (1 - decay);
    const double sumOfSquares = (1 - std::pow(decay, 2 * n)) / (1 - decay * decay);
    const double determinant = n * sumOfSquares - sumOfWeights * sumOfWeights;
    double sum = 0, weightedSum = 0, weight = 1;
    for (const double sample : samples) {
        sum += sample;
        weightedSum += sample * weight;
        weight *= decay;
    }
    return weightedSum * (n / determinant) - sum * (sumOfWeights / determinant);
}

template <class Sample>
tLevelCrossings findLevelCrossings(std::span<const Sample> samples, double samplePeriod, i32 level, i32 hysteresis) {
    enum class tSide { undecided, above, below };
    tSide side = tSide::undecided, firstSide = tSide::undecided;
    bool isArmed = false;
    tLevelCrossings found;
    for (std::size_t i = 0; i + 1 < samples.size(); ++i) {
        const i64 x = i64{samples[i]} - level, y = i64{samples[i + 1]} - level;
        if (x >= hysteresis && side != tSide::above) {
            side = tSide::above;
            isArmed = true;
        } else if (x <= -i64{hysteresis} && side != tSide::below) {
            side = tSide::below;
            isArmed = true;
        }
        if (!isArmed || (x > 0 && y > 0) || (x < 0 && y < 0)) continue;

        isArmed = false;
        const double fraction = static_cast<double>(x) / static_cast<double>(x == y ? 1 : x - y);
        const double time = (fraction + static_cast<double>(i)) * samplePeriod;
        if (firstSide == tSide::undecided) {
            firstSide = side;
            found.firstTime = time;
        } else if (side == firstSide) {
            ++found.count;
            found.lastTime = time;
        }
    }
    return found;
}

#define INSTANTIATE_FOR(Sample)                                                                                        \
    template double meanOfSamples(std::span<const Sample>);                                                            \
    template double meanSquareDeviation(std::span<const Sample>, double);                                              \
    template std::optional<double> estimateToneFrequency(std::span<const Sample>, double, double);                     \
    template double fitExponentialAmplitude(std::span<const Sample>, double, double);                                  \
    template tLevelCrossings findLevelCrossings(std::span<const Sample>, double, i32, i32)
INSTANTIATE_FOR(i8);
INSTANTIATE_FOR(i16);
INSTANTIATE_FOR(i32);

}

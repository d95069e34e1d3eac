#include "framework/calibration/analysis.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

namespace nZVCALG100 {

tGainOffset fitLine(std::span<const double> x, std::span<const double> y) {
    double sx = 0.0, sy = 0.0, sxx = 0.0, sxy = 0.0;
    for (std::size_t i = 0; i < x.size(); ++i) {
        sx += x[i];
        sy += y[i];
        sxx += x[i] * x[i];
        sxy += x[i] * y[i];
    }
    const double n = static_cast<double>(x.size()), determinant = sx * sx - n * sxx;
    return {(sy * sx - n * sxy) / determinant, (sxy * sx - sy * sxx) / determinant};
}

double getMean(std::span<const double> samples) {
    return samples.empty() ? 0.0 : std::reduce(samples.begin(), samples.end()) / static_cast<double>(samples.size());
}

tACDC estimateACDC(std::span<const double> samples) {
    if (samples.empty()) return {};
    // The first sample is taken off, so that a constant signal has no AC part at all.
    const double first = samples.front(), count = static_cast<double>(samples.size());
    double sum = 0.0, squares = 0.0;
    for (const double sample : samples) {
        sum += sample - first;
        squares += (sample - first) * (sample - first);
    }
    const double mean = sum / count;
    return {std::sqrt(std::max(0.0, squares / count - mean * mean)), first + mean};
}

tStateLevels findStateLevels(std::span<const double> samples) {
    constexpr std::size_t kBins = 4096;
    if (samples.empty()) return {};
    const auto [lowest, highest] = std::ranges::minmax(samples);
    const double binsPerUnit = (kBins - 1) / (highest - lowest);
    if (!std::isfinite(binsPerUnit) || binsPerUnit == 0.0) return {lowest, highest};

    struct tBin {
        double count = 0.0, sum = 0.0;
    };
    std::vector<tBin> bins(kBins);
    for (const double sample : samples) {
        if (std::isnan(sample)) continue;
        tBin& bin = bins[static_cast<std::size_t>(std::clamp((sample - lowest) * binsPerUnit, 0.0, kBins - 1.0))];
        bin.count += 1.0;
        bin.sum += sample;
    }
    const auto getLevel = [](std::span<const tBin> half) {
        const tBin fullest = std::ranges::max(half, {}, &tBin::count);
        return fullest.sum / fullest.count;
    };
    return {getLevel(std::span(bins).first(kBins / 2)), getLevel(std::span(bins).last(kBins / 2))};
}

std::optional<double> getDutyCycle(std::span<const double> samples, double smallestPulse) {
    const auto [low, high] = findStateLevels(samples);
    if (!(high - low > smallestPulse)) return {};
    const double middle = (low + high) / 2;
    const auto above = std::ranges::count_if(samples, [=](double sample) { return sample > middle; });
    return static_cast<double>(above) / static_cast<double>(samples.size());
}

}

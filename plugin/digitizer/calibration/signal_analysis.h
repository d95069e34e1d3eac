#pragma once
// What the steps of a calibration work out from their records. The templates exist for samples of 8, 16 and 32 bits:
//
//   const double mean = withSamples(buffer, count, status, [](auto samples) { return meanOfSamples(samples); });

#include "framework/status/catalogue/digitizer_calibration.h"
#include "plugin/support/cached_array.h"

#include <algorithm>
#include <optional>

namespace nZVHSDC4QLR100 {

// Gives the function the first samples of the buffer as signed numbers of the buffer's width, no more than it holds.
// Raises kUnsupportedSamples for a width other than 1, 2 or 4 bytes. On an error the result is the default one.
template <class Analyze> auto withSamples(const tCachedArray& buffer, u32 count, tStatus2& status, Analyze analyze,
                                          std::source_location where = std::source_location::current()) {
    count = std::min(count, buffer.getCount());
    if (status.isNotFatal()) switch (buffer.getElementSize()) {
        case 1: return analyze(std::span(buffer.data<i8>(), count));
        case 2: return analyze(std::span(buffer.data<i16>(), count));
        case 4: return analyze(std::span(buffer.data<i32>(), count));
        default: raise(status, kUnsupportedSamples, where);
        }
    return std::invoke_result_t<Analyze, std::span<const i8>>();
}

// This also takes doubles, which is what samples of 8 bytes are.
double peakToPeak(const tCachedArray& buffer, u32 count, tStatus2& status);

// These three give 0 for an empty list.
template <class Sample> double meanOfSamples(std::span<const Sample> samples);
double meanOfValues(std::span<const double> values);
template <class Sample> double meanSquareDeviation(std::span<const Sample> samples, double mean);

struct tFittedLine {
    double slope, intercept;
};
// Fits a line by least squares to lists of equal length. Returns nothing when all x are equal.
std::optional<tFittedLine> fitLine(std::span<const i16> x, std::span<const i16> y);

// Estimates the frequency from how the tone's phase moves between blocks of 5000 samples; with fewer than two blocks it
// is the nominal frequency. Returns nothing when the period is 0 or the result is not positive.
template <class Sample> std::optional<double> estimateToneFrequency(std::span<const Sample> samples,
                                                                    double samplePeriod, double nominalFrequency);

// The A of `c + A * exp(-t / timeConstant)` that fits best, with t = 0 at the first sample.
template <class Sample>
double fitExponentialAmplitude(std::span<const Sample> samples, double samplePeriod, double timeConstant);

struct tLevelCrossings {
    double firstTime = 0, lastTime = 0; // from the first sample
    u32 count = 0;                      // the crossings after the first one that have its direction
};
// A crossing counts only after the signal has left the band of `level ± hysteresis` on the other side than before.
template <class Sample>
tLevelCrossings findLevelCrossings(std::span<const Sample> samples, double samplePeriod, i32 level, i32 hysteresis);

}

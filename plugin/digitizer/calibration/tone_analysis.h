#pragma once
// The amplitude and the frequency of a sine in a record.

#include "plugin/digitizer/builders/conversions.h"
#include "plugin/digitizer/calibration/signal_analysis.h"

namespace nZVHSDC4QLR100 {

struct tToneAnalysis {
    double deviation = 0;                 // from the mean, in units of the samples
    double roughFrequency = 0;            // from the crossings of the mean; 0 without a whole period
    std::optional<double> frequency = {}; // precise, but only near the nominal one
};

template <class Sample>
tToneAnalysis analyzeTone(std::span<const Sample> samples, double samplePeriod, double nominalFrequency) {
    using nZVHSDE4QLR100::truncateTo;
    const double mean = meanOfSamples(samples);
    tToneAnalysis tone{.deviation = std::sqrt(meanSquareDeviation(samples, mean)),
                       .frequency = estimateToneFrequency(samples, samplePeriod, nominalFrequency)};
    const i32 hysteresis = truncateTo<i32>(tone.deviation / 2);
    if (hysteresis < 1) return tone;
    const tLevelCrossings crossings = findLevelCrossings(samples, samplePeriod, truncateTo<i32>(mean), hysteresis);
    if (crossings.count >= 1) tone.roughFrequency = crossings.count / (crossings.lastTime - crossings.firstTime);
    return tone;
}

}

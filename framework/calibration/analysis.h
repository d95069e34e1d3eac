#pragma once
// What calibrations make of their samples: means, levels and straight lines.

#include <optional>
#include <span>

namespace nZVCALG100 {

struct tGainOffset {
    double gain = 0.0, offset = 0.0;

    double operator()(double x) const { return gain * x + offset; }
};

// Fits a straight line through the points (x, y) by least squares.
tGainOffset fitLine(std::span<const double> x, std::span<const double> y);

// These three give 0 for no samples.
double getMean(std::span<const double> samples);

struct tACDC {
    double ac = 0.0, dc = 0.0; // `ac` is an RMS value
};
tACDC estimateACDC(std::span<const double> samples);

struct tStateLevels {
    double low = 0.0, high = 0.0;
};
// The two levels of a pulse train: the fullest bins in the lower and in the upper half of a histogram, so that edges
// and overshoot do not count. A constant signal has both at its value.
tStateLevels findStateLevels(std::span<const double> samples);

// The share of the samples that lie above the middle between the two levels. Nothing unless the levels are further
// apart than the smallest pulse: a record with one level does not tell whether it is the high or the low one.
std::optional<double> getDutyCycle(std::span<const double> samples, double smallestPulse);

}

using nZVCALG100::fitLine;
using nZVCALG100::tGainOffset;

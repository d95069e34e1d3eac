#pragma once
// The arithmetic of onboard processing: from rates, frequencies, gains and coefficients to the words of the board.
// Conversions to words saturate, and take what is not a number for 0.

#include "framework/types.h"

#include <optional>
#include <span>

namespace nZVHSDE4QLR100 {

// A number from 0 to 1 in steps of 2^-48, as the oscillator and the resampler take it.
struct tWord48 {
    u32 high, low;

    friend bool operator==(const tWord48&, const tWord48&) = default;
};
tWord48 splitWord48(double fraction);

// Turns of the oscillator in one period of the clock. A frequency beyond half the clock is folded to its alias.
tWord48 computeFrequencyWord(double frequency, double clockRate);
// A phase word of 65536 is one full turn.
i32 computePhaseWord(double degrees);

constexpr u32 kLargestDecimation = 16384;

struct tDecimation {
    u32 cic, firstStage, finalStage;

    u32 getTotal() const { return cic * firstStage * finalStage; }
    friend bool operator==(const tDecimation&, const tDecimation&) = default;
};
// The largest decimation of the filter chain that is not above the ratio of the clock to the IQ rate.
tDecimation splitDecimation(double ratio);

struct tFraction {
    u64 numerator = 1, denominator = 1;

    double getValue() const { return static_cast<double>(numerator) / static_cast<double>(denominator); }
    friend bool operator==(const tFraction&, const tFraction&) = default;
};
// The last convergent of the continued fraction whose terms are below 2^47; 1/1 unless the ratio is above 1.
tFraction approximateByFraction(double ratio);

// The bits by which the output of the five CIC stages lies below that of the largest decimation.
u32 computeCicShift(u32 decimation);

// The coefficient 1.0 is the word 2^17 - 1; negative words are in two's complement.
u32 toCoefficientWord(double coefficient);
// Every second coefficient of a half-band filter is 0. Moves the others and the centre tap to the front, and gives
// their number.
std::size_t compactHalfBand(std::span<double> coefficients);

// A stage that is off has no value.
struct tFilterChain {
    double iqRate;
    tDecimation decimation;
    bool isCicOn;
    std::optional<u32> firstStageTaps = {}, finalStageTaps = {}; // at least 1
    std::optional<double> resamplingRatio = {};
};
// The delay is in seconds.
double computeGroupDelay(const tFilterChain& chain);

// All fields but the gain and the attenuation are in volts.
struct tChannelScaling {
    double gain, offset; // as requested
    double attenuation;
    double nominalRange, actualRange, nominalOffset, actualOffset;
    bool isCalibratedOnBoard; // the codes are then on the nominal scale
};
struct tGainAndOffsetWords {
    i32 gain, offset;

    friend bool operator==(const tGainAndOffsetWords&, const tGainAndOffsetWords&) = default;
};
tGainAndOffsetWords computeGainAndOffsetWords(const tChannelScaling& channel);

// A threshold below zero is a wrapped word, and so is its level: the low 32 bits of the product are kept.
u32 computeTriggerLevelWord(u32 thresholdCode, bool isMixed, bool isMagnitude, u32 deviceVariant);

// The largest entry of an ascending table that keeps the timebase at or below its highest rate, or else the first one.
i16 chooseTimebaseDivisor(std::span<const i16> table, double highestRate, double iqRate);

}

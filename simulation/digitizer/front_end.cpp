#include "simulation/digitizer/front_end.h"

#include <algorithm>
#include <cmath>

namespace nSimulation {
namespace {

using namespace nZVHSDR4QLR100;

struct tRange {
    u32 code;
    double nominal, span, offsetRange; // V
};

// clang-format off
constexpr tRange kRanges[]{
    {15, 0.04, 0.0425, 0.11}, {13, 0.1, 0.11,  0.11},  {12, 0.2, 0.219, 0.11}, {11, 0.4, 0.439, 0.11},
    {9,  1,    1.1,    1.1},  {8,  2,   2.2,   1.1},   {7,  4,   4.4,   1.1},
    {3,  10,   11.06,  11.06}, {2, 20,  22.16, 11.06}, {0,  40,  44.3,  11.06},
};
// clang-format on

constexpr double kOffsetDacZero = 2048, kOffsetDacCodesInRange = 3412;
constexpr std::size_t kMostPeriods = 10'000; // older ones are forgotten

const tRange* findRange(u32 code) {
    const auto* found = std::ranges::find(kRanges, code, &tRange::code);
    return found == std::end(kRanges) ? nullptr : found;
}

// How the square wave settles after a falling edge when the attenuator is not compensated.
struct tTail {
    double volts, timeConstant; // at the edge; s
};

tTail getTail(const tRange& range, const std::array<u32, 2>& rightCodes, u32 trimCode, double voltsPerCode) {
    const bool isAttenuated = range.nominal > 4;
    const double stepsBelow = static_cast<double>(rightCodes[isAttenuated]) - trimCode, most = range.nominal / 4;
    return {std::clamp(2 * stepsBelow * voltsPerCode, -most, most), isAttenuated ? 7.05e-6 : 4.7e-6};
}

tSignal makeInternalSource(const tGroupedDeviceRecord& device, const tRange& range, tTail tail) {
    if (device.calSourceCode != nCalSource::kTone)
        return constant(device.calSourceCode == nCalSource::kDC && device.calGainCode == nCalGain::kReference ? 3.75
                                                                                                              : 0);
    return [period = u64{device.testToneDivisorMinusOne} + 1, high = u64{device.testToneHighCount},
            volts = range.nominal / 4, tail](double time) {
        const auto ticks = static_cast<u64>(time * 1e7 + 1e-3); // of 100 ns; a sample on an edge sees the new level
        if (ticks % period < high) return volts;
        const double sinceEdge = time - static_cast<double>(ticks - ticks % period + high) * 1e-7;
        return tail.volts * std::exp(-sinceEdge / tail.timeConstant) - volts;
    };
}

// From -0.5 to 0.5.
double drawNoise(u64 key) {
    key = (key ^ key >> 30) * 0xBF58476D1CE4E5B9;
    key = (key ^ key >> 27) * 0x94D049BB133111EB;
    return static_cast<double>((key ^ key >> 31) >> 11) * 0x1p-53 - 0.5;
}

}

bool tFrontEnd::hasRange(u32 inputRangeCode) { return findRange(inputRangeCode); }

double tFrontEnd::getOffsetRange(u32 inputRangeCode) { return findRange(inputRangeCode)->offsetRange; }

tFrontEnd::tFrontEnd(const tGroupedKFields& settings, u32 sampleBytes, tCountClock countClock,
                     const tFrontEndErrors& errors, tAnalogModel& analog)
    : inputs(analog), clock(countClock), codeCount(1 << 8 * sampleBytes), noise(errors.noise), seed(errors.seed) {
    for (u32 index = 0; index < settings.channels.size(); ++index) {
        const auto& channel = settings.channels[index];
        const tRange& range = *findRange(channel.inputRangeCode);
        const auto error =
            errors.ofRange ? errors.ofRange(index, range.code, channel.bandwidthCode) : tFrontEndErrors::tOfRange();
        const double centre = (kOffsetDacZero - channel.offsetDacCode) * range.offsetRange / kOffsetDacCodesInRange;
        const double span = range.span * error.spanFactor;
        const tTail tail = getTail(range, errors.rightTrimCodes[index % errors.rightTrimCodes.size()],
                                   channel.trimCap1Code + 32 * channel.trimCap2Code, span / codeCount);
        channels.push_back({span, centre * errors.offsetDacSlope + error.centre,
                            channel.couplingCode == nChannelCoupling::kAC,
                            channel.usesCalSignal ? makeInternalSource(settings.device, range, tail) : tSignal()});
    }
}

void tFrontEnd::followInputs(u64 count) {
    const u64 revision = inputs.getRevision();
    if (!periods.empty() && revision == seenRevision) return;
    tPeriod period{count, {}};
    for (u32 index = 0; index < channels.size(); ++index) {
        const tChannel& channel = channels[index];
        const auto output = channel.internalSource ? std::nullopt : inputs.findWiredOutput(kFirstScopeTerminal + index);
        tSignal signal = channel.internalSource;
        if (!signal && !output) signal = inputs.getSignal(kFirstScopeTerminal + index);
        const double mean = channel.subtractsMean && !output ? getMean(signal, clock.getSeconds(count)) : 0;
        period.channels.push_back({output, std::move(signal), mean});
    }
    periods.push_back(std::move(period));
    if (periods.size() > kMostPeriods) periods.pop_front();
    seenRevision = revision;
}

const tFrontEnd::tSource& tFrontEnd::findSource(u32 channel, u64 count) const {
    const auto next = std::ranges::upper_bound(periods.begin() + 1, periods.end(), count, {}, &tPeriod::firstCount);
    return next[-1].channels[channel];
}

i32 tFrontEnd::getCode(u32 channel, u64 count) const {
    const auto& [output, signal, mean] = findSource(channel, count);
    const auto& [span, centre, isACCoupled, internalSource] = channels[channel];
    const double volts = output ? inputs.getPastVolts(*output, clock.getTime(count), isACCoupled)
                                : signal(clock.getSeconds(count)) - mean;
    double code = codeCount * (volts - centre) / span;
    if (noise != 0) code += noise * drawNoise((count * 64 + channel + (seed << 48)) * 0x9E3779B97F4A7C15);
    return static_cast<i32>(std::clamp(std::round(code), -codeCount / 2, codeCount / 2 - 1));
}

bool tFrontEnd::remembers(u32 channel, u64 count, u64 lookedAtFrom) const {
    if (count < periods.front().firstCount) return false;
    const auto output = findSource(channel, count).output;
    return !output || inputs.remembers(*output, clock.getTime(count), clock.getTime(lookedAtFrom));
}

}

#include "simulation/digitizer/signal_path.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace nSimulation {
namespace {

using namespace nZVHSDR4QLR100;
using std::numbers::pi;

constexpr u64 kTurn = u64{1} << 48;

// The low-pass ends at half the delivered rate and is flat up to a quarter of it. At very low rates it skips counts,
// and then lets some frequencies through that a board would suppress.
constexpr double kFilterLength = 12; // in delivered samples
constexpr u64 kMostTaps = 1024;

// A sinc under a Blackman window, at that many delivered samples before the end of the filter.
double getWeight(double age) {
    const double x = pi * (age - kFilterLength / 2), window = std::cos(2 * pi * age / kFilterLength);
    return (x == 0 ? 1 : std::sin(x) / x) * (0.34 - 0.5 * window + 0.16 * window * window);
}

u64 join(u32 high, u32 low) { return (u64{high} << 32) + low; }

bool hasEnabledDdc(const tOspKFields& words) { return std::ranges::any_of(words.ddcs, &tDdcSettings::enabled); }

// Word 0 of a stage's description is its decimation.
double findDecimation(const tOspFilterChainSettings& chain) {
    double decimation = chain.cicDecimation;
    if (chain.firstFirEnabled) decimation *= chain.firstFirInfo.word0;
    if (chain.finalFirEnabled) decimation *= chain.finalFirInfo.word0;
    if (chain.resamplerEnabled)
        decimation *= 1 + static_cast<double>(join(chain.resamplingRatioHigh, chain.resamplingRatioLow)) / kTurn;
    return decimation;
}

bool hasCoefficients(const tOspKFields& words) {
    const auto isLoaded = [](u32 isOn, const auto& info, const std::vector<u32>& list) {
        return !isOn || info.coefficientCount == list.size();
    };
    const tOspFilterChainSettings& chain = words.filterChain;
    return isLoaded(chain.firstFirEnabled, chain.firstFirInfo, words.firstStageCoefficients) &&
           isLoaded(chain.finalFirEnabled, chain.finalFirInfo, words.finalStageCoefficients) &&
           isLoaded(chain.resamplerEnabled, chain.resamplerInfo, words.resamplerCoefficients);
}

}

void tSignalPath::check(const tWords& words, u32 channelCount, tStatus2& status) {
    constexpr double kLargestDecimation = 2 * 16384;
    const auto hasInputs = [&](const tDdcSettings& ddc) {
        return !ddc.enabled || (ddc.iChannel < channelCount && ddc.qChannel < channelCount);
    };
    const double total = findDecimation(words.filterChain);
    if (words.channels.size() < channelCount || words.ddcs.size() != words.channels.size() ||
        !std::ranges::all_of(words.ddcs, hasInputs) ||
        (hasEnabledDdc(words) && (total < 1 || total > kLargestDecimation || !hasCoefficients(words))))
        raise(status, kOutOfRange);
}

tSignalPath::tSignalPath(const tFrontEnd& source, u32 codeBytes, const tWords* words)
    : frontEnd(source), halfScale(1 << (8 * codeBytes - 1)) {
    if (!words) return;
    change(*words, 0);
    if (hasEnabledDdc(*words)) decimation = findDecimation(words->filterChain);
}

void tSignalPath::change(const tWords& words, u64 count) {
    tPeriod period{count, {}, {}};
    for (const tOspChannel& channel : words.channels) period.channels.push_back(channel.entry);
    for (std::size_t i = 0; i < words.ddcs.size(); ++i) {
        const u64 step = join(words.ddcs[i].frequencyHigh, words.ddcs[i].frequencyLow);
        const tConverter* const before = periods.empty() ? nullptr : &periods.back().converters[i];
        period.converters.push_back({words.ddcs[i], step, before ? before->origin + (before->step - step) * count : 0});
    }
    periods.push_back(std::move(period));
}

const tSignalPath::tPeriod& tSignalPath::findPeriod(u64 count) const {
    return std::ranges::upper_bound(periods, count, {}, &tPeriod::firstCount)[-1];
}

i32 tSignalPath::toCode(double value) const {
    return static_cast<i32>(std::clamp(std::round(value), -halfScale, halfScale - 1));
}

i32 tSignalPath::getCode(u32 channel, u64 count) const {
    const i32 code = frontEnd.getCode(channel, count);
    if (periods.empty()) return code;
    const tOspChannelEntry& entry = findPeriod(count).channels[channel];
    return entry.pathEnabled ? toCode(code * (entry.gain * 0x1p-16) + entry.offset * 0x1p-17 * halfScale) : code;
}

std::array<double, 2> tSignalPath::mix(u32 ddc, u64 count) const {
    const auto& [words, step, origin] = findPeriod(count).converters[ddc];
    const double i = getCode(words.iChannel, count);
    const double q = words.qChannel == words.iChannel ? i : getCode(words.qChannel, count);
    if (words.mixerMode != tDdcSettings::tMixerMode::translation) return {i, q};
    const double turns = static_cast<double>((origin + step * count) % kTurn) / kTurn;
    return {i * std::cos(2 * pi * (turns + words.iPhase * 0x1p-16)),
            q * std::cos(2 * pi * (turns + words.qPhase * 0x1p-16))};
}

std::array<i32, 2> tSignalPath::getPair(u32 channel, u64 count, double fraction) const {
    if (!periods.front().converters[channel].words.enabled) return {getCode(channel, count), 0};
    const auto length = static_cast<u64>(kFilterLength * decimation + fraction);
    double i = 0, q = 0, sum = 0;
    for (u64 back = 1; back <= length; back += length / kMostTaps + 1) {
        const double weight = getWeight((static_cast<double>(back) - fraction) / decimation);
        sum += weight;
        if (back > count) continue; // before the board was plugged in
        const auto mixed = mix(channel, count - back);
        i += weight * mixed[0];
        q += weight * mixed[1];
    }
    return {toCode(i / sum), toCode(q / sum)};
}

}

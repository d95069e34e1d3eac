// Finds the code of the scope's offset DAC at which a channel reads zero, by the secant method. All channels are
// measured in the same runs.

#include "framework/status/catalogue/digitizer_calibration.h"
#include "plugin/digitizer/calibration/lanvex_manager.h"
#include "plugin/digitizer/eeprom/lanvex_map.h"

namespace nZVHSDC4QLR100 {
namespace {

constexpr u32 kMostIterations = 32;
constexpr double kSettlingTime = 0.005; // s
constexpr double kDacReference = 2.5, kDacCodes = 4096;

double toDacVolts(u32 code) { return code * kDacReference / kDacCodes; }

// The DAC ignores the two lowest bits. A setting that no 32-bit code can hold gives the nearest one that can.
i32 toDacCode(double volts) {
    const double code = 4 * std::trunc(volts * kDacCodes / kDacReference / 4 + 0.5);
    return code > -0x1p31 ? static_cast<i32>(std::min(code, 0x1p31 - 4)) : std::numeric_limits<i32>::min();
}

// The largest mean that counts as zero, in codes of the converter.
double getThreshold(double range) {
    constexpr std::pair<double, double> kThresholds[]{{0.04, 3.6}, {0.1, 1.8}, {1.0, 1.8}, {10.0, 1.8},
                                                      {0.2, 1.2},  {2.0, 1.2}, {20.0, 1.2}};
    for (const auto& [known, threshold] : kThresholds)
        if (std::abs(range - known) < 1e-7) return threshold;
    return 0.9;
}

}

struct tLanvexCalibrationManager::tSearchedChannel {
    bool isSearching() const { return !zero && status.isNotFatal(); }

    u32 index;
    tStatus2& status;
    std::array<double, kMostIterations> volts, means = {}; // of the DAC and of the converter, by iteration
    std::optional<tZero> zero = {};
};

std::vector<tLanvexCalibrationManager::tZero> tLanvexCalibrationManager::_searchOffsetDacZero(const tZeroSearch& search,
                                                                                              tChannels channels,
                                                                                              tStatuses channelStatuses,
                                                                                              tStatus2& status) {
    const double threshold = getThreshold(search.range);
    logText(status, "ADC codes needed to converge: %f\n", threshold);
    configureImmediateRecord(search.sampleCount, status);
    channelAttrs.set(kOfDevice, kCalSignalWaveform,
                     search.isExternal ? tHsdCalSignalWaveform::none : tHsdCalSignalWaveform::ground, status);
    std::vector<tSearchedChannel> searched;
    for (const u32 index : channels) {
        configureChannel({search.bandwidth, index, search.impedance, search.range}, 0.0,
                         search.isExternal ? tCoupling::dc : tCoupling::ac, status);
        searched.push_back(
            {index, channelStatuses[index], {toDacVolts(search.startCodes[0]), toDacVolts(search.startCodes[1])}});
    }

    const auto goesOn = [&] {
        return status.isNotFatal() && std::ranges::any_of(searched, &tSearchedChannel::isSearching);
    };
    for (u32 iteration = 0; iteration < kMostIterations && goesOn(); ++iteration) {
        for (tSearchedChannel& channel : searched) {
            if (channel.isSearching() && iteration == search.startCodes.size()) checkStartReadings(channel, search);
            if (channel.isSearching()) applyNextSetting(channel, iteration);
        }
        if (!goesOn()) break;
        runAcquisition(kSettlingTime, status, [&] {
            for (tSearchedChannel& channel : searched)
                if (channel.isSearching()) measureSetting(channel, iteration, search.sampleCount, threshold);
        });
    }

    std::vector<tZero> zeros(channelCount);
    if (status.isFatal()) return zeros;
    for (tSearchedChannel& channel : searched) {
        if (channel.isSearching()) takeBestSetting(channel);
        zeros[channel.index] = channel.zero.value_or(tZero());
        channelAttrs.reset(ofChannel(channel.index), kOffsetDacCode, channel.status);
    }
    return zeros;
}

// The noise of a dead input has a slope too, and its mean would count as zero.
void tLanvexCalibrationManager::checkStartReadings(tSearchedChannel& channel, const tZeroSearch& search) {
    const double dacCodes = search.startCodes[1] - search.startCodes[0];
    const double nominalChange = dacCodes / nZVHSDR4QLR100::kNominalOffsetDacRange * codeCount *
                                 getOffsetReferenceRange(search.range) / search.range;
    if (std::abs(channel.means[1] - channel.means[0]) < kLeastOffsetDacResponse * nominalChange) giveUp(channel);
}

void tLanvexCalibrationManager::giveUp(tSearchedChannel& channel) {
    logText(channel.status, "** Err: Cannot adjust offset DAC to zero point.\n");
    raise(channel.status, kOffsetNotAdjustable, tReport().onChannel(channelNames[channel.index]));
}

void tLanvexCalibrationManager::applyNextSetting(tSearchedChannel& channel, u32 iteration) {
    auto& [index, status, x, y, zero] = channel;
    const u32 k = iteration;
    if (k >= 2) {
        const double step = x[k - 1] - x[k - 2], slope = step == 0 ? 0 : (y[k - 1] - y[k - 2]) / step;
        if (slope == 0) return giveUp(channel);
        x[k] = -(y[k - 1] - slope * x[k - 1]) / slope;
    }
    const i32 code = toDacCode(x[k]);
    logText(status, "x[%d][%d]: Volts = %2.6f, DACCodes = %d\n", index, k, x[k], code);
    if (static_cast<u32>(code) > calConstants->maxOffsetDacCode) {
        logText(status, "** Err: Offset DAC range outside limits.\n");
        raise(status, kOffsetDacOutOfLimits, tReport().onChannel(channelNames[index]));
    }
    channelAttrs.set(ofChannel(index), kOffsetDacCode, static_cast<u32>(code), status);
}

// The two start codes only give the first slope.
void tLanvexCalibrationManager::measureSetting(tSearchedChannel& channel, u32 iteration, u32 sampleCount,
                                               double threshold) {
    const double volts = channel.volts[iteration];
    const double mean = channel.means[iteration] = _measureAverage(sampleCount, channel.index, channel.status);
    logText(channel.status, "y[%d][%d] average: %2.6f\n", channel.index, iteration, mean);
    if (iteration < 2 || std::abs(mean) > threshold) return;
    channel.zero = tZero{static_cast<u32>(toDacCode(volts)), mean};
    logText(channel.status, "Finished with ch%d: Volts = %2.6f, DACValue = %d, leftover = %2.6f, iteration = %d\n",
            channel.index, volts, channel.zero->code, mean, iteration);
}

void tLanvexCalibrationManager::takeBestSetting(tSearchedChannel& channel) {
    constexpr double kLowestResidual = -127, kHighestResidual = 126;
    const auto best = std::ranges::min_element(channel.means.begin() + 1, channel.means.end(), {},
                                               [](double mean) { return std::abs(mean); });
    const auto iteration = static_cast<u32>(best - channel.means.begin());
    channel.zero = tZero{static_cast<u32>(toDacCode(channel.volts[iteration])), *best};
    logText(channel.status,
            "Never found good value for ch%d, using: DACValue = %d, leftover = %2.6f  from iteration %d\n",
            channel.index, channel.zero->code, *best, iteration);
    if (*best >= kLowestResidual && *best <= kHighestResidual) return;
    logText(channel.status, "** Err: Large residual. Cannot adjust offset DAC to zero point.\n");
    raise(channel.status, kOffsetNotAdjustable, tReport().onChannel(channelNames[channel.index]));
}

}

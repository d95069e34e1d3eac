// The scope's self-calibration: nulls the offset of the grounded inputs on one range of each path through the front
// end.

#include "framework/status/catalogue/digitizer_calibration.h"
#include "plugin/digitizer/calibration/lanvex_manager.h"

#include <numeric>

namespace nZVHSDC4QLR100 {
namespace {

constexpr std::array<u32, 2> kStartCodes{2008, 2088};

// The ranges that share their offset with the one that was measured.
std::vector<double> getRangesOfSamePath(double range) {
    if (range < 0.05) return {0.04};
    if (range < 0.11) return {0.1, 1.0, 10.0};
    if (range < 2.2) return {0.2, 2.0, 20.0};
    if (range < 44.0) return {0.4, 4.0, 40.0};
    return {};
}

}

void tLanvexCalibrationManager::runSelfCalibration(tStatus2& status) {
    beforeRuntimeReacquired(status);
    if (status.isFatal()) return;
    std::vector<u32> channels(channelCount);
    std::iota(channels.begin(), channels.end(), 0);
    for (const u32 channel : channels) logText(status, "Self Calibrate called channel=%d\n", channel);

    tStatus2 stepStatus = status;
    std::vector<tStatus2> channelStatuses(channelCount, status);
    calibrateOffsets(channels, channelStatuses, stepStatus);
    for (const u32 channel : channels) channelAttrs.reset(ofChannel(channel), kOffsetDacCode, channelStatuses[channel]);

    if (stepStatus.getCode() != 0) {
        logText(status, "** Step status: ");
        logStatus(stepStatus);
        status.merge(stepStatus);
    }
    mergeChannelStatuses(channelStatuses, status);
}

void tLanvexCalibrationManager::calibrateOffsets(tChannels channels, tStatuses channelStatuses, tStatus2& status) {
    const tCalConstants& constants = *calConstants;
    for (const double impedance : constants.impedances)
        for (std::size_t i = 0; i < constants.offsetRanges.size(); ++i) {
            const double range = constants.offsetRanges[i];
            settlingTime = constants.settlingTimes[i];
            for (const double bandwidth : constants.bandwidths) {
                logText(status, "\n%sOffset --> Impedance: %8.0f Bandwidth :%8.0f Range: %6.3f\n", kDashedLine,
                        impedance, bandwidth, range);
                const std::vector<tZero> zeros =
                    _searchOffsetDacZero({constants.offsetSampleCount, range, bandwidth, impedance, false, kStartCodes},
                                         channels, channelStatuses, status);
                if (status.isFatal()) return;
                for (const u32 channel : channels)
                    storeOffsets({bandwidth, channel, impedance, range}, zeros[channel], channelStatuses[channel]);
                logText(status, "%s\n", kDashedLine);
            }
        }
}

void tLanvexCalibrationManager::storeOffsets(const tInputPath& measured, const tZero& zero, tStatus2& status) {
    eepromMap->setUnsignedValue(measured.getEntryName("OffsetDac;", status), zero.code, status);
    if (codeCount == 0) raise(status, kCalibrationDividesByZero);
    if (status.isFatal()) return;
    for (const double range : getRangesOfSamePath(measured.range)) {
        tInputPath path = measured;
        path.range = range;
        const double actualRange = eepromMap->getF32Value(path.getEntryName("ActualRange;", status), status);
        const double offset = -(actualRange / codeCount) * zero.residual;
        logText(status,
                "Channel %d: Copy offset range %.3f -> %.3f\n"
                "   Residual average binary value -> %.5f\n"
                "   Actual offset -> %.5f V\n",
                path.channel, measured.range, range, -zero.residual, offset);
        if (!(offset <= measured.range * calConstants->residualHighFactor &&
              offset >= measured.range * calConstants->residualLowFactor)) {
            logText(status, "** Err: Residual offset is invalid Ch%d\n", path.channel);
            raise(status, kResidualOffsetInvalid, tReport().onChannel(channelNames[path.channel]));
        }
        eepromMap->setFloatValue(path.getEntryName("ActualOffset;", status), offset, status);
    }
}

}

// The scope's adjustments against two voltages at its connectors: of the input ranges, and of the offset DAC's gain.

#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/digitizer_calibration.h"
#include "plugin/digitizer/calibration/lanvex_manager.h"
#include "plugin/digitizer/eeprom/lanvex_map.h"
#include "plugin/digitizer/graph/digitizer_description.h"
#include "plugin/support/format_text.h"

namespace nZVHSDC4QLR100 {
namespace {

void refuseRange(double range, const std::vector<double>& allowed, tStatus2& status) {
    raise(status, kReferenceOutOfRange,
          tReport().add(tReportKey::offendingValue, range).add(tReportKey::allowedTerminals, allowed));
}

// How many times larger than its nominal value a range may be.
double getRangeLimit(double range) { return range < 0.05 ? 2.0 : 1.5; }

// Near the code that nulls a stimulus of a quarter of the range.
std::array<u32, 2> getStartCodes(double range, double stimulus) {
    if (range == 10.0) return stimulus > 0 ? std::array{1511u, 1571u} : std::array{2495u, 2555u};
    return stimulus > 0 ? std::array{288u, 368u} : std::array{3565u, 3625u};
}

}

double tLanvexCalibrationManager::getOffsetReferenceRange(double range) {
    const auto capabilities = nZVHSDE4QLR100::describeUSB4471().capabilities;
    for (std::size_t i = 0; i < capabilities.inputRanges->size(); ++i)
        if ((*capabilities.inputRanges)[i] == range) return (*capabilities.offsetReferenceRanges)[i];
    return range;
}

tPointPair& tLanvexCalibrationManager::tAdjustments::of(const tInputPath& path) {
    auto known = std::ranges::find(list, path, &std::pair<tInputPath, tPointPair>::first);
    if (known == list.end()) known = list.insert(known, {path, {}});
    std::rotate(known, known + 1, list.end());
    return list.back().second;
}

void tLanvexCalibrationManager::doCalAdjustRange(std::u16string_view channelText, double range, double stimulus,
                                                 tStatus2& status) {
    const std::vector<u32> channels = parseChannels(channelText, status);
    if (status.isFatal()) return;
    std::vector<tStatus2> channelStatuses(channelCount, status);
    logText(status, kDashedLine);
    for (const u32 channel : channels)
        logText(status, "Cal Adjust Range called range=%.3f, stimulus=%.3f, channel=%d\n", range, stimulus, channel);
    _adjustRange(channels, range, stimulus, channelStatuses, status);
    mergeChannelStatuses(channelStatuses, status);
    logText(status, kDashedLine);
}

void tLanvexCalibrationManager::_adjustRange(tChannels channels, double range, double stimulus,
                                             tStatuses channelStatuses, tStatus2& status) {
    if (std::ranges::count(calConstants->calibratedRanges, range) == 0) {
        logText(status, "** Err: Vertical range invalid!\n");
        refuseRange(range, calConstants->calibratedRanges, status);
    }
    _disconnectCalSource(status);
    logBanner(status, "Switching to front connector.");
    for (const double impedance : calConstants->impedances)
        for (const double bandwidth : calConstants->bandwidths)
            if (status.isNotFatal())
                _calibrateSoftwareGain(channels, {bandwidth, channels.front(), impedance, range}, stimulus,
                                       channelStatuses, status);
}

// The path names the first of the channels, which follow each other.
void tLanvexCalibrationManager::_calibrateSoftwareGain(tChannels channels, tInputPath path, double stimulus,
                                                       tStatuses channelStatuses, tStatus2& status) {
    logText(status, kDashedLine);
    for (const u32 channel : channels)
        logText(status, "Calibrate Software Gain Ch%d -> range %.3f, bandwidth %.3f, impedance %.3f\n", channel,
                path.range, path.bandwidth, path.impedance);
    const tRecordTiming timing = _configureAcquisition({.channelCount = static_cast<u32>(channels.size()),
                                                        .firstChannel = path.channel,
                                                        .range = path.range,
                                                        .offset = 0.0,
                                                        .bandwidth = path.bandwidth,
                                                        .impedance = path.impedance,
                                                        .time = 0.0001,
                                                        .coupling = tCoupling::dc,
                                                        .triggerType = tTriggerType::immediate},
                                                       status);
    settleAndRestart(0.005, status);
    stopTask(status); // which takes longer than the record
    for (const u32 channel : channels) {
        path.channel = channel;
        tStatus2 own = status; // a path whose pair is refused does not keep the next one from getting its point
        const u32 offsetCode = channelAttrs.get(ofChannel(channel), kOffsetDacCode, own);
        const double mean = _measureAverage(timing.recordLength, channel, own);
        if (own.isNotFatal()) addRangePoint(path, {mean, stimulus, offsetCode}, own);
        channelStatuses[channel].merge(own);
    }
}

void tLanvexCalibrationManager::addRangePoint(const tInputPath& path, const tCalibrationPoint& point,
                                              tStatus2& status) {
    // A clipped reading would give a range that is too large, but within the limits.
    if (point.reading < 1.0 - codeCount / 2 || point.reading > codeCount / 2 - 2.0) {
        logText(status, "** Err: Ch%d: Stimulus saturates the input!\n", path.channel);
        return raise(status, kReferenceOutOfRange,
                     because(u"The stimulus is clipped, since it lies outside the range or the input is far off")
                         .onChannel(channelNames[path.channel])
                         .add(tReportKey::offendingValue, point.stimulus)
                         .between(-path.range / 2, path.range / 2));
    }
    tPointPair& adjustment = gainMeasurements.of(path);
    adjustment.add(point);
    const auto points = adjustment.get();
    logText(status, "%s measurement Ch%d: avgBin = %.3f, stimulusVoltage = %.3e\n", points ? "Second" : "First",
            path.channel, point.reading, point.stimulus);
    if (!points) return;
    storeRange(path, *points, status);
    // Where the limit is so wide, a point without its stimulus would pass with a good one: both have to be repeated.
    if (status.isFatal() && getRangeLimit(path.range) >= 2.0) adjustment.clear();
}

void tLanvexCalibrationManager::storeRange(const tInputPath& path, const tTwoPoints& points, tStatus2& status) {
    const auto& [low, high] = points;
    if (low.reading == high.reading)
        return raise(status, kCalibrationDividesByZero, tReport().onChannel(channelNames[path.channel]));
    const double voltsPerCode = (high.stimulus - low.stimulus) / (high.reading - low.reading);
    const double actual = codeCount * voltsPerCode, limit = getRangeLimit(path.range);
    logText(status,
            "\nRange calculation data:\n  p1(%.3f, %.3e)\n  p2(%.3f, %.3e)\n"
            "Actual Range/ADCCode -> %f\nActual Range -> %f\n",
            low.reading, low.stimulus, high.reading, high.stimulus, voltsPerCode, actual);
    if (!(actual >= 0.9 * path.range)) {
        logText(status, "** Err: Ch%d: Actual Range %.3f is less than nominal range %.3f!\n", path.channel, actual,
                path.range);
        raise(status, kActualRangeTooSmall, tReport().onChannel(channelNames[path.channel]));
    }
    logText(status, "Using %.2f limit:  actualRange = %.3f, rangeToCalibrate = %.3f\n", limit, actual, path.range);
    if (actual > limit * path.range) {
        logText(status, "** Err: Ch%d: Actual Range %.3f is more than %.0f percent larger than nominal range %.3f!\n",
                path.channel, actual, (limit - 1) * 100, path.range);
        raise(status, kActualRangeTooLarge, tReport().onChannel(channelNames[path.channel]));
    }
    eepromMap->setFloatValue(path.getEntryName("ActualRange;", status), actual, status);
    logText(status, "%s\n", kDashedLine);
}

void tLanvexCalibrationManager::doCalAdjustOffsetRange(std::u16string_view channelText, double range, double stimulus,
                                                       tStatus2& status) {
    const std::vector<u32> channels = parseChannels(channelText, status);
    if (status.isFatal()) return;
    std::vector<tStatus2> channelStatuses(channelCount, status);
    logText(status, kDashedLine);
    for (const u32 channel : channels)
        logText(status, "Cal Adjust Offset Range called range=%.3f, stimulus=%.3f, channel=%d\n", range, stimulus,
                channel);
    _calibrateOffsetDacGain(channels, range, stimulus, channelStatuses, status);
    mergeChannelStatuses(channelStatuses, status);
    logText(status, kDashedLine);
}

void tLanvexCalibrationManager::_calibrateOffsetDacGain(tChannels channels, double range, double stimulus,
                                                        tStatuses channelStatuses, tStatus2& status) {
    constexpr u32 kSampleCount = 10'000;
    logText(status, kDashedLine);
    for (const double bandwidth : calConstants->bandwidths) {
        for (const u32 channel : channels)
            logText(status, "Calibrate OffsetDAC Gain Ch%d -> range %.3f, bandwidth %.3f, impedance %.3f\n", channel,
                    range, bandwidth, highImpedance);
        const std::vector<tZero> zeros = _searchOffsetDacZero(
            {kSampleCount, range, bandwidth, highImpedance, stimulus != 0.0, getStartCodes(range, stimulus)}, channels,
            channelStatuses, status);
        if (status.isFatal()) return;
        for (const u32 channel : channels)
            if (channelStatuses[channel].isNotFatal())
                addOffsetDacPoint({bandwidth, channel, highImpedance, range},
                                  {static_cast<double>(zeros[channel].code), stimulus}, channelStatuses[channel]);
        logText(status, kDashedLine);
    }
}

void tLanvexCalibrationManager::addOffsetDacPoint(const tInputPath& path, const tCalibrationPoint& point,
                                                  tStatus2& status) {
    tPointPair& adjustment = offsetDacMeasurements.of(path);
    adjustment.add(point);
    const auto points = adjustment.get();
    logText(status, "%s measurement Ch%d (offset dac range): dacValue = %.0f, stimulusVoltage = %.3e\n",
            points ? "Second" : "First", path.channel, point.reading, point.stimulus);
    if (!points) return;
    storeOffsetDacGain(path, *points, status);
    if (status.isNotFatal()) return;
    // Either point may be the bad one, and with a good one it would give a gain that passes: both have to be repeated.
    for (auto& [known, itsPoints] : offsetDacMeasurements)
        if (known.channel == path.channel && known.range == path.range) itsPoints.clear();
}

void tLanvexCalibrationManager::storeOffsetDacGain(const tInputPath& path, const tTwoPoints& points, tStatus2& status) {
    const auto& [low, high] = points;
    tInputPath reference = path;
    reference.range = getOffsetReferenceRange(path.range);
    const double actualRange = eepromMap->getF32Value(reference.getEntryName("ActualRange;", status), status);
    // A higher code nulls a lower voltage.
    const double dacRange = -((high.reading - low.reading) / (high.stimulus - low.stimulus) * actualRange);
    logText(status,
            "\nOffset DAC Range calculation data ch%d:\n  p1(%.3f, %.3f)\n  p2(%.3f, %.3f)\n"
            "  Range used = %.3f\nDAC Range -> %f\n",
            path.channel, low.stimulus, low.reading, high.stimulus, high.reading, actualRange, dacRange);
    // Swapped leads give a negative result, and leads that are off give one near zero.
    constexpr double kLeast = kLeastOffsetDacResponse * nZVHSDR4QLR100::kNominalOffsetDacRange;
    if (!std::isfinite(dacRange) || dacRange < kLeast) {
        logText(status, "** Err: Ch%d: Check the leads, and repeat both points.\n", path.channel);
        tReport report = because(u"The offset DAC hardly follows the two voltages: check the leads, and repeat both")
                             .onChannel(channelNames[path.channel]);
        if (std::isfinite(dacRange)) report.refused(dacRange).add(tReportKey::lowerBound, kLeast);
        return raise(status, kCalibrationDividesByZero, report);
    }
    eepromMap->setFloatValue(path.getEntryName("OffsetDacRange;", status), dacRange, status);
}

// The ranges come first: the gain of the offset DAC follows from one of them, which may have been adjusted after it.
void tLanvexCalibrationManager::beforeExternalCommit(tStatus2& status) {
    calibrationComplete = true;
    const auto finish = [&](tAdjustments& adjustments, const char* what, auto store) {
        for (auto& [path, adjustment] : adjustments)
            if (const auto points = adjustment.get())
                (this->*store)(path, *points, status);
            else
                raise(status, kRangeAdjustmentUnfinished,
                      because(toUtf16(format("The adjustment of %s %g V lacks a voltage", what, path.range)))
                          .onChannel(channelNames[path.channel]));
    };
    finish(gainMeasurements, "the range of", &tLanvexCalibrationManager::storeRange);
    finish(offsetDacMeasurements, "the offsets in the range of", &tLanvexCalibrationManager::storeOffsetDacGain);
}

void tLanvexCalibrationManager::_calibrateFrontConnectorGainOffset(double range, std::span<tStatus2> channelStatuses,
                                                                   tStatus2& status) {
    constexpr std::string_view kSections[]{"kGainOffset0;", "kGainOffset1;"};
    isReady(status);
    guarded(status, [&] {
        if (range != calConstants->frontConnectorRange) {
            logText(status, "** Err: Vertical range must be %.3f!\n", calConstants->frontConnectorRange);
            refuseRange(range, {calConstants->frontConnectorRange}, status);
        }
        _disconnectCalSource(status);
        logBanner(status, "Switching to front connector.");
        tStatus2 stepStatus = status;
        reportStepStatus(kSections, channelStatuses, stepStatus, status);
    });
}

}

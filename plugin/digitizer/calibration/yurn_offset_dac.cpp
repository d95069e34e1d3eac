// Calibrates the offset DAC of each channel: its range, and the code at which the input reads zero.

#include "framework/status/catalogue/digitizer_calibration.h"
#include "framework/status/catalogue/digitizer_steps.h"
#include "plugin/digitizer/builders/conversions.h"
#include "plugin/digitizer/calibration/yurn_manager.h"
#include "plugin/support/format_text.h"

namespace nZVHSDC4QLR100 {
namespace {

using nZVHSDE4QLR100::truncateTo;

constexpr tAttributeSetting kResets[]{{tScope::channel, kOffsetDacCode, kToDefault}};
constexpr u32 kIterations = 4; // the last one only measures

// The key holds the channel but no range, bandwidth or impedance. Each range that
// calibrateOffsetDacRange stores therefore replaces the value of the one before, and
// _findOffsetDacMid uses this one value for every path of the channel.
std::string getDacRangeEntry(u32 channel, tStatus2& status) {
    return "OffsetDacRange;" + nZVHSDR4QLR100::channelKeyPart(channel, status);
}

// In codes of the converter.
double getLargestResidual(u32 resolution) {
    // Above 12 bits the limit grows with the resolution, so that it stays the same fraction of the
    // range: 10 codes at 12 bits, 40 at 14 and 160 at 16. Resolutions outside 13 to 32 get the
    // plain 10.
    return resolution > 12 && resolution <= 32 ? std::ldexp(10.0, static_cast<int>(resolution) - 12) : 10.0;
}

tTimer startTimer(double seconds, tStatus2& status) {
    tTimer timer;
    // Rounding up keeps the wait from being shorter than asked: 0.0015 s becomes 2 ms.
    timer.setTimeout(ceilToU32(1000 * seconds), tTimerTimeUnit::milliseconds, status);
    timer.start(status);
    return timer;
}

}

// Grounds the input and reads it at two codes of the offset DAC; the shift between the readings
// gives the range of the DAC. Settings and results of a single channel report to its own entry in
// channelStatuses, and only a fatal status ends the loop over the ranges.
void tYurnCalibrationManager::calibrateOffsetDacRange(u32 sampleCount, tValues ranges, double bandwidth,
                                                      double impedance, double previousImpedance, bool isInverted,
                                                      tStatuses channelStatuses, tStatus2& status) {
    requireEntries(channelStatuses.size(), channelCount, status);
    runStep(kResets, status, [&] {
        hwsLogger.setStepName("OffsetDacRange");
        logHeading("Gain and Offset", status);
        logText(status, "%sOffset DAC Range\n%s", kDashedLine, kDashedLine);
        configureImmediateRecord(sampleCount, status);
        channelAttrs.set(kOfDevice, kCalSignalWaveform, tHsdCalSignalWaveform::ground, status);
        const double switchTime = impedance != previousImpedance ? kImpedanceSwitchTime : 0.0;

        for (u32 index = 0; index < ranges.size() && status.isNotFatal(); ++index) {
            const tMeasurement measurement{sampleCount, ranges[index], bandwidth, impedance, 0, channelCount};
            const auto measureAt = [&](u32 code, double seconds) {
                // All channels get the code before the measurement, so that one call covers them
                // together.
                for (const u32 channel : measurement.getChannels())
                    channelAttrs.set(ofChannel(channel), kOffsetDacCode, code, channelStatuses[channel]);
                return measureChannels(measurement, seconds, format("Range %d, ", index), channelStatuses, status);
            };
            for (const u32 channel : measurement.getChannels())
                configureChannel(measurement.getPath(channel), 0.0, tCoupling::dc, channelStatuses[channel]);
            // Only the first reading waits, since it follows the new input configuration. An input
            // of high impedance gets the settling time, plus the switch time if the impedance has
            // changed; a lower one gets no wait.
            const auto first =
                measureAt(calConstants->offsetDacD, impedance >= highImpedance ? settlingTime + switchTime : 0.0);
            const auto second = measureAt(calConstants->offsetDacC, 0.0);
            // The means are indexed by channel below, so nothing is read from them once a
            // measurement has failed.
            if (status.isFatal()) return;
            for (const u32 channel : measurement.getChannels())
                storeOffsetDacRange(channel, measurement.range, first[channel], second[channel], isInverted,
                                    channelStatuses[channel]);
        }
    });
}

void tYurnCalibrationManager::storeOffsetDacRange(u32 channel, double range, double first, double second,
                                                  bool isInverted, tStatus2& status) {
    const u32 firstCode = calConstants->offsetDacD, secondCode = calConstants->offsetDacC;
    // The magnitudes are tested, so that a reading at the negative end counts as saturated as
    // well.
    if (isSaturated(std::abs(first)) || isSaturated(std::abs(second))) {
        logText(status, "** Err: ADC saturated by offset DAC.\n");
        return raise(status, kOffsetDacOutOfLimits, tReport().onChannel(channelNames[channel]));
    }
    // The change is positive if the reading moves the expected way: down from the first code to
    // the second, or up if the path is inverted. The test below also keeps zero out of the
    // division.
    const double change = isInverted ? second - first : first - second;
    if (change <= 0) {
        logText(status, "** Err: Low (negative) offset DAC reads equal to or below high (positive) offset.\n");
        return raise(status, kOffsetDacOutOfLimits, tReport().onChannel(channelNames[channel]));
    }
    // This is the number of DAC codes that would shift the reading by the full span of the
    // converter. With DAC codes 1000 and 3000, a codeCount of 65536 and a change of 32768, it is
    // 2000 * 65536 / 32768 = 4000. The cast comes before the subtraction because the codes are
    // unsigned and would wrap if the second were smaller.
    const double dacRange = (static_cast<double>(secondCode) - firstCode) * codeCount / change;
    logText(status,
            "OffsetDacRange ch%1d vertical range %0.3f -> DAC of %d reads %d; DAC of %d reads %d; DAC range=%0.1f\n",
            channel, range, firstCode, truncateTo<i32>(first), secondCode, truncateTo<i32>(second), dacRange);
    if (dacRange > calConstants->offsetDacA || dacRange < calConstants->offsetDacB) {
        logText(status, "** Err: Offset DAC range outside limits.\n");
        raise(status, kOffsetDacOutOfLimits, tReport().onChannel(channelNames[channel]));
    }
    eepromMap->setFloatValue(getDacRangeEntry(channel, status), dacRange, status);
}

// Searches for the DAC code at which the input reads zero with the given source level, by
// correcting the code from the mean reading three times and measuring once more. On success,
// residuals and dacCodes hold the last reading and the code it was taken with.
void tYurnCalibrationManager::_findOffsetDacMid(const tMeasurement& measurement, double sourceLevel, double dacStep,
                                                std::span<double> residuals, std::span<u32> dacCodes,
                                                tStatuses channelStatuses, tStatus2& status) {
    static constexpr tMarginalResult kLargeResidual{
        kOffsetNotAdjustable, kOffsetNotAdjustableWarning,
        "** Err: Large residual. Cannot adjust offset DAC to zero point.\n",
        "** Warning: Large residual. Cannot adjust offset DAC to zero point.\n"};
    checkChannels(measurement, status);
    // The spans are indexed by channel number, not by position within the measurement, so they
    // must reach past its last channel even if it starts at a later one.
    requireEntries(std::min({residuals.size(), dacCodes.size(), channelStatuses.size()}),
                   measurement.firstChannel + measurement.channelCount, status);
    runStep(kResets, status, [&] {
        configureImmediateRecord(measurement.sampleCount, status);
        // A level of exactly zero selects the ground signal instead of the DC source.
        if (sourceLevel == 0.0)
            channelAttrs.set(kOfDevice, kCalSignalWaveform, tHsdCalSignalWaveform::ground, status);
        else
            setSourceLevel(sourceLevel, status);
        if (status.isFatal()) return;
        for (const u32 channel : measurement.getChannels())
            configureChannel(measurement.getPath(channel), 0.0, {}, channelStatuses[channel]);
        // The division below needs a count other than zero. This return raises nothing;
        // _calibrateOffsetDac reports the case before it calls.
        if (codeCount == 0) return;

        std::vector<double> dacCodesPerCode(channelCount);
        for (const u32 channel : measurement.getChannels()) {
            tStatus2& own = channelStatuses[channel];
            dacCodesPerCode[channel] =
                eepromMap->getF32Value(getDacRangeEntry(channel, own), own) / static_cast<float>(codeCount);
        }
        const double largestResidual = getLargestResidual(channelAttrs.get(kOfDevice, kDigitizerResolution, status));

        // An input of high impedance settles while the first two iterations run.
        const bool settles = measurement.impedance >= highImpedance;
        commitTask(status);
        // Both timers start together after the commit, so the time spent measuring counts towards
        // the settling. The third iteration waits until half of it has passed, the last one until
        // all of it has.
        const tTimer halfSettled = startTimer(settlingTime / 2, status), settled = startTimer(settlingTime, status);
        for (u32 iteration = 1; iteration <= kIterations; ++iteration) {
            const bool isLast = iteration == kIterations;
            if (settles && iteration >= 3) (isLast ? settled : halfSettled).waitUntilExpired(status);
            const auto means =
                measureChannels(measurement, 0.0, format("Iterations %d, ", iteration), channelStatuses, status);
            if (status.isFatal()) return;
            // The codes are read back before any channel gets a new one, so each belongs to the
            // mean just measured.
            for (const u32 channel : measurement.getChannels())
                dacCodes[channel] = channelAttrs.get(ofChannel(channel), kOffsetDacCode, channelStatuses[channel]);
            for (const u32 channel : measurement.getChannels()) {
                tStatus2& own = channelStatuses[channel];
                const double residual = residuals[channel] = means[channel];
                logText(own, "Offset DAC mid ch%d-> Try DAC:%5d Err: %1.2f bits \n", channel, dacCodes[channel],
                        residual);
                // The residual is converted to DAC codes and added to the present code. With a DAC
                // range of 4000, a codeCount of 65536 and a dacStep of 1, a residual of 160 is 9.8
                // DAC codes, so 2048 becomes 2058. The sign of dacStep sets the direction. The
                // last iteration leaves the code alone, or the residual would no longer belong to
                // it.
                if (!isLast)
                    channelAttrs.set(ofChannel(channel), kOffsetDacCode,
                                     roundToU32(dacStep * residual * dacCodesPerCode[channel] + dacCodes[channel]),
                                     own);
                else if (std::abs(residual) > largestResidual)
                    reportMarginal(kLargeResidual, failuresAreErrors, channel, own);
            }
        }
    });
}

void tYurnCalibrationManager::_calibrateOffsetDac(const tMeasurement& measurement, double dacStep,
                                                  std::span<double> residuals, tStatuses channelStatuses,
                                                  tStatus2& status) {
    if (isReady(status) && codeCount == 0) raise(status, kCalibrationDividesByZero);
    guarded(status, [&] {
        std::vector<u32> dacCodes(channelCount);
        _findOffsetDacMid(measurement, 0.0, dacStep, residuals, dacCodes, channelStatuses, status);
        if (status.isFatal()) return;
        // Here the entry is named after the input path, unlike that of the DAC range, which all
        // paths of a channel share.
        for (const u32 channel : measurement.getChannels()) {
            tStatus2& own = channelStatuses[channel];
            eepromMap->setUnsignedValue(measurement.getPath(channel).getEntryName("OffsetDac;", own), dacCodes[channel],
                                        own);
        }
    });
}

}

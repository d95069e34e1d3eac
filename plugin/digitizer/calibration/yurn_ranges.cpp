// Measures the actual range and the residual offset of every input path with the internal DC source.

#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/digitizer_calibration.h"
#include "framework/status/catalogue/digitizer_eeprom.h"
#include "framework/status/catalogue/digitizer_steps.h"
#include "plugin/digitizer/calibration/yurn_manager.h"

namespace nZVHSDC4QLR100 {
namespace {

constexpr u32 kSampleCount = 1'000'000;
// The top code of a 12-bit DAC. checkOffsetReach takes it as the sign that the DAC is at its end.
constexpr u32 kHighestOffsetDacCode = 4095;

constexpr tAttributeSetting kChannelOff[]{{tScope::channel, kChannelEnabled, 0}};
// clang-format off
constexpr tAttributeSetting kResets[]{
    {tScope::channel, kChannelEnabled, kToDefault},
    {tScope::device,  kCalSignalGain,  kToDefault},
};
// clang-format on

bool isPlausibleCorrection(double factor) { return factor >= 0.75 && factor <= 1.25; }

}

// Runs through every combination of impedance, bandwidth and range in the plan and returns the
// seconds spent in the offset searches, summed over all of them. The levels and dacSteps are
// matched to the ranges by index.
double tYurnCalibrationManager::calibrateRangeAndOffset(const tRangePlan& plan, tStatuses channelStatuses,
                                                        tStatus2& status) {
    const auto getRanges = [&](double impedance) {
        return impedance == highImpedance ? plan.ofHighImpedance : plan.ofLowImpedance;
    };
    requireEntries(channelStatuses.size(), channelCount, status);
    requireEntries(std::min(plan.bandwidths.size(), plan.impedances.size()), 1, status);
    // The lists are checked for all impedances before the first measurement, since the loops below
    // index levels and dacSteps by the position of the range.
    for (const double impedance : plan.impedances) {
        const auto [ranges, levels] = getRanges(impedance);
        requireEntries(ranges.size(), 1, status);
        requireEntries(std::min(levels.size(), plan.dacSteps.size()), ranges.size(), status);
    }

    double searchTime = 0.0;
    runStep(kResets, status, [&] {
        // This factor scales every source voltage and so every range derived from it. A value
        // outside 0.75 to 1.25, such as the 0 of an entry never written, ends the step before
        // anything is measured with it.
        const double correction = eepromMap->getF32Value("CalSourceCorrection;", status);
        if (!isPlausibleCorrection(correction)) {
            logText(status, "** Err: Invalid external calibration:  bad source scaling factor %f.\n", correction);
            raise(status, kExtCalChecksumInvalid);
        }
        for (const double impedance : plan.impedances)
            for (const double bandwidth : plan.bandwidths) {
                const bool isHigh = impedance == highImpedance;
                if (isHigh && impedance != plan.previousImpedance) waitSeconds(kImpedanceSwitchTime, status);
                // The factor turns the level of the source into the voltage at the input. With a
                // correction of 1.02 and a low impedance factor of 0.5, a level of 2 V counts as
                // 1.02 V.
                const double factor = isHigh ? correction : correction * plan.lowImpedanceSourceFactor;
                const auto [ranges, levels] = getRanges(impedance);
                for (u32 index = 0; index < ranges.size() && status.isNotFatal(); ++index)
                    searchTime += calibrateRange({kSampleCount, ranges[index], bandwidth, impedance, 0, channelCount},
                                                 levels[index], factor, plan.dacSteps[index], channelStatuses, status);
            }
    });
    return searchTime;
}

// Gives the seconds that the search of the offset DAC took.
double tYurnCalibrationManager::calibrateRange(const tMeasurement& measurement, double sourceLevel, double sourceFactor,
                                               double dacStep, tStatuses channelStatuses, tStatus2& status) {
    // The heading is left out once all channels have failed.
    if (std::ranges::any_of(channelStatuses.first(channelCount), &tStatus2::isNotFatal))
        logText(status, "\n%sRange & Offset--> Impedance: %8.0f Bandwidth :%8.0f Range: %6.3f\n%s\n", kDashedLine,
                measurement.impedance, measurement.bandwidth, measurement.range, kDashedLine);
    // The offset search fills the residuals and the range measurement turns them into stored
    // offsets, so the search has to run first.
    std::vector<double> residuals(channelCount);
    tTimer searchTimer;
    searchTimer.start(status);
    _calibrateOffsetDac(measurement, dacStep, residuals, channelStatuses, status);
    // The time is taken here, so that it covers the offset search but not the range measurement
    // that follows.
    const u64 milliseconds = searchTimer.getElapsedTime(tTimerTimeUnit::milliseconds, status);

    if (measurement.impedance >= highImpedance) {
        _measureActualRangeAndOffset(measurement, sourceLevel, sourceFactor, residuals, channelStatuses, status);
    } else { // the source drives one such input at a time
        // The copy keeps range, bandwidth and impedance and narrows the measurement to one
        // channel, which the loop moves from 0 to the last.
        tMeasurement single = measurement;
        single.channelCount = 1;
        for (; single.firstChannel < channelCount; ++single.firstChannel) {
            // Clears the enabled state that the previous pass left, so that its channel does not
            // load the source during this one.
            applyToAllChannels(kChannelOff, status);
            _measureActualRangeAndOffset(single, sourceLevel, sourceFactor, residuals, channelStatuses, status);
        }
    }
    return static_cast<double>(milliseconds) / 1000.0;
}

void tYurnCalibrationManager::_measureActualRangeAndOffset(const tMeasurement& measurement, double sourceLevel,
                                                           double sourceFactor, tValues residuals,
                                                           tStatuses channelStatuses, tStatus2& status) {
    checkChannels(measurement, status);
    requireEntries(std::min(residuals.size(), channelStatuses.size()),
                   measurement.firstChannel + measurement.channelCount, status);
    runStep({}, status, [&] {
        hwsLogger.setStepName("ActualRangeandOffset");
        for (const u32 channel : measurement.getChannels())
            configureChannel(measurement.getPath(channel), 0.0, {}, status);
        configureImmediateRecord(measurement.sampleCount, status);

        // The wait applies after each change of the source level, since an input of high impedance
        // has to settle again at the new voltage.
        const double seconds = measurement.impedance >= highImpedance ? settlingTime : 0.0;
        // The calculation uses the level that setSourceLevel returns, not the requested one.
        // Measuring at both polarities makes a constant offset drop out of the difference.
        const double high = sourceFactor * setSourceLevel(sourceLevel, status);
        const auto highMeans = measureChannels(measurement, seconds, "", channelStatuses, status);
        const double low = sourceFactor * setSourceLevel(-sourceLevel, status);
        const auto lowMeans = measureChannels(measurement, seconds, "", channelStatuses, status);
        if (status.isFatal()) return;

        for (const u32 channel : measurement.getChannels()) {
            tStatus2& own = channelStatuses[channel];
            // The new range and offset have to be stored before checkOffsetReach runs, because it
            // judges the DAC codes that follow from them.
            storeActualRange(measurement.getPath(channel), {high, highMeans[channel]}, {low, lowMeans[channel]},
                             residuals[channel], own);
            checkOffsetReach(measurement.getPath(channel), own);
            // checkOffsetReach can leave the limits shifted to one side of zero, so they are
            // centred again.
            setLimits(channel, -measurement.range / 2, measurement.range / 2, status);
        }
    });
}

// Derives the actual range and the residual offset of one path from two source readings and the
// residual of the offset search, then judges and stores them.
void tYurnCalibrationManager::storeActualRange(const tInputPath& path, const tSourceReading& positive,
                                               const tSourceReading& negative, double residual, tStatus2& status) {
    using namespace nZVHSDR4QLR100;
    static constexpr tMarginalResult kSaturated{
        kCalSourceSaturates, kCalSourceSaturatesWarning, "** Err: ADC saturated by DC cal src.\n",
        "** Warning: ADC saturated by DC cal src.  Gain for this range may be highly inaccurate. **\n"};
    static constexpr tMarginalResult kInvalidRange{kActualRangeInvalid, kActualRangeInvalidWarning,
                                                   "** Err: Invalid range.\n", "** Warning: invalid range.\n"};
    const u32 channel = path.channel;
    // Beyond this point the difference of the means is positive, so the division below cannot meet
    // a zero.
    if (positive.mean <= negative.mean) {
        logText(status, "** Err: Positive DC cal src reads equal to or below negative src.\n");
        return raise(status, kCalSourceReadsReversed, tReport().onChannel(channelNames[channel]));
    }
    // Only a path of low impedance has a stored scale of its own; any other keeps 1.0 and passes
    // the check below.
    double pathCorrection = 1.0;
    if (path.impedance == lowImpedance)
        pathCorrection = eepromMap->getF32Value(
            "RangeScale;" + channelKeyPart(channel, status) + impedanceKeyPart(lowImpedance, status), status);
    if (!isPlausibleCorrection(pathCorrection)) {
        logText(status, "** Err: Invalid factory EEPROM data. Ch%d 50-ohm path correction=%f; min=0.75; max=1.25\n",
                channel, pathCorrection);
        return raise(status, kNoEEPROM, tReport().onChannel(channelNames[channel]));
    }

    // With +1 V reading 25000 and -1 V reading -25000, a code is 2 / 50000 = 40 uV. A codeCount of
    // 65536 then gives a range of 2.62 V, and a residual of 10 codes an offset of -0.4 mV.
    const double voltsPerCode = pathCorrection * (positive.volts - negative.volts) / (positive.mean - negative.mean);
    const double actualRange = codeCount * voltsPerCode, offset = -voltsPerCode * residual;
    logText(status,
            "\nActual range ch%d-> %+1.1fV reads %1.1f; %+1.1fV reads %1.1f; range=%1.7f\n"
            "Actual (residual) offset ch%d-> %+1.7lfV (%+1.2lf bits)\n",
            channel, positive.volts, positive.mean, negative.volts, negative.mean, actualRange, channel, offset,
            -residual);
    // The limits are multiples of the nominal range. For a nominal 2 V, an actual 2.62 V passes.
    // 1.8 V is below the nominal range but above half of it, so it is an error only if
    // failuresAreErrors is set. 0.9 V is an error in either case.
    const auto isWithin = [&](double low, double high) {
        return actualRange >= low * path.range && actualRange <= high * path.range;
    };
    // Saturation is judged first, since a clipped reading makes the range itself meaningless. The
    // negative mean changes sign because the test is for the upper end.
    if (isSaturated(positive.mean) || isSaturated(-negative.mean))
        reportMarginal(kSaturated, failuresAreErrors, channel, status);
    else if (!isWithin(1.0, 2.0))
        reportMarginal(kInvalidRange, failuresAreErrors || !isWithin(0.5, 5.0), channel, status);
    // A mere warning does not return early, so marginal values are stored too.
    eepromMap->setFloatValue(path.getEntryName("ActualRange;", status), actualRange, status);
    eepromMap->setFloatValue(path.getEntryName("ActualOffset;", status), offset, status);
}

// With the new constants the offset DAC has to shift the limits by half the range, where the input allows that.
void tYurnCalibrationManager::checkOffsetReach(const tInputPath& path, tStatus2& status) {
    static constexpr tMarginalResult kTop{kOffsetDacOutOfLimits, kOffsetDacOutOfLimitsWarning,
                                          "** Err: Offset DAC cannot reach top of range.\n",
                                          "** Warning: offset DAC cannot reach top of range.\n"};
    static constexpr tMarginalResult kBottom{kOffsetDacOutOfLimits, kOffsetDacOutOfLimitsWarning,
                                             "** Err: Offset DAC cannot reach bottom of range.\n",
                                             "** Warning: offset DAC cannot reach bottom of range.\n"};
    const tPlace place = ofChannel(path.channel);
    const double largestOffset =
        channelAttrs.get(place, path.impedance == lowImpedance ? kMaximumInputLevel50Ohm : kMaximumInputLevel, status);
    // An input that cannot go beyond half the range needs no such shift. The factor 0.99 lets a
    // nearly equal level pass as equal: for a range of 10 V, a largest level of 5.04 V gives 4.99
    // and ends the check.
    if (0.99 * largestOffset <= path.range / 2) return;
    // Setting the limits makes the driver choose a DAC code, and reading that back shows whether
    // the DAC still had room.
    const auto getCodeFor = [&](double minimum, double maximum) {
        setLimits(path.channel, minimum, maximum, status);
        return channelAttrs.get(place, kOffsetDacCode, status);
    };
    // Limits from 0 to the range are centred half a range above zero, and those from minus the
    // range to 0 half a range below. A code at either end of the DAC counts as out of reach. The
    // two tests are independent, so a channel can report both.
    if (getCodeFor(0.0, path.range) >= kHighestOffsetDacCode)
        reportMarginal(kTop, failuresAreErrors, path.channel, status);
    if (getCodeFor(-path.range, 0.0) == 0) reportMarginal(kBottom, failuresAreErrors, path.channel, status);
}

}

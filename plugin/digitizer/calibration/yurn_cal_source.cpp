// Measures the internal DC source through a channel whose gain is known from two external references.

#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/digitizer_steps.h"
#include "plugin/digitizer/builders/conversions.h"
#include "plugin/digitizer/calibration/yurn_manager.h"
#include "plugin/support/format_text.h"

namespace nZVHSDC4QLR100 {
namespace {

constexpr double kLimit = 5.0;   // V, of the channel and of a reference
constexpr double kCutoff = 10.0; // Hz
constexpr double kLowestCorrection = 0.95, kHighestCorrection = 1.05;

}

void tYurnCalibrationManager::adjustRange(std::u16string_view channelName, double reference, tStatus2& status) {
    runStep({}, status, [&] {
        hwsLogger.setStepName("AdjustRangeImplementation");
        logHeading("Adjust Range", status);
        beforeRuntimeReacquired(status);
        const u32 channel = _channelIndex(channelName, status);
        if (status.isFatal()) return;
        configureImmediateRecord(calConstants->vcxoA, status);
        configureInput(channel, {-kLimit, kLimit, kCutoff, highImpedance}, status);
        if (!(std::abs(reference) <= kLimit))
            return raise(status, kReferenceOutOfRange, tReport().refused(reference).between(-kLimit, kLimit));

        channelAttrs.set(kOfDevice, kCalSignalWaveform, tHsdCalSignalWaveform::none, status);
        const double reading = measureStimulus(channel, reference, status);
        logText(status, "AdjustRange --> Stimulus: %1.2f Measured binary: %1.1f\n", reference, reading);
        if (isSaturated(std::abs(reading))) {
            logText(status, "** Err: ADC saturated by external reference.\n");
            raise(status, kReferenceReadingInvalid);
        }
        const u32 offsetCode = channelAttrs.get(ofChannel(channel), kOffsetDacCode, status);
        if (status.isFatal()) return;

        rangeAdjustBegun = true;
        rangeAdjusted = false; // until the points are accepted
        references[channel].add({reading, reference, offsetCode});
        if (const auto points = references[channel].get()) measureCalSource(channel, *points, status);
    });
}

// The mean in codes. The voltage is for the logger.
double tYurnCalibrationManager::measureStimulus(u32 channel, double volts, tStatus2& status) {
    double mean = 0.0;
    runAcquisition(2 * settlingTime, status, [&] {
        hwsLogger.setSubStepName(format("Stimulus Voltage %d", nZVHSDE4QLR100::roundTo<i32>(1000 * volts)));
        mean = _measureAverage(calConstants->vcxoA, channel, status);
    });
    return mean;
}

void tYurnCalibrationManager::measureCalSource(u32 channel, const tTwoPoints& stated, tStatus2& status) {
    const double difference = stated.high.stimulus - stated.low.stimulus;
    const double codesPerVolt = (stated.high.reading - stated.low.reading) / difference;
    if (codesPerVolt <= 0) {
        logText(status, "** Err: High reference reads equal to or below low reference.\n");
        return raise(status, kReferenceReadingInvalid);
    }
    afterRuntimeAcquired(status);
    const auto measureAt = [&](double level) {
        const double volts = setSourceLevel(level, status), mean = measureStimulus(channel, volts, status);
        logText(status, "AdjustRange --> Internal stimulus: %1.2f Measured binary: %1.1f\n", volts, mean);
        return tSourceReading{volts, mean};
    };
    const tSourceReading high = measureAt(calConstants->adjustRangeA), low = measureAt(calConstants->adjustRangeB);
    if (high.mean <= low.mean) {
        logText(status, "** Err: Positive DC cal src reads equal to or below negative src.\n");
        return raise(status, kCalSourceReadsReversed);
    }
    if (isSaturated(high.mean) || isSaturated(-low.mean)) {
        logText(status, "** Err: ADC saturated by DC cal src.\n");
        return raise(status, kCalSourceSaturates);
    }

    const double correction =
        high.volts > low.volts ? (high.mean - low.mean) / codesPerVolt / (high.volts - low.volts) : 0.0;
    const double measuredDifference = correction != 0 ? difference / correction : 0.0;
    logText(status,
            "External references: %1.2f, %1.2f  Difference: %1.2f  Measured difference: %1.6f  Range correction: %1.6f",
            stated.low.stimulus, stated.high.stimulus, difference, measuredDifference, correction);
    if (correction < kLowestCorrection || correction > kHighestCorrection) {
        logText(status, "** Err: Invalid reference voltage reading.\n");
        raise(status, kReferenceReadingInvalid);
    }
    eepromMap->setFloatValue("CalSourceCorrection;", correction, status);
    eepromMap->setFloatValue("ExtMeasuredRefVoltage;", measuredDifference, status);
    if (status.isNotFatal()) rangeAdjusted = true;
}

}

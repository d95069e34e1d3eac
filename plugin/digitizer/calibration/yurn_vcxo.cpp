// Tunes the VCXO until an external sine has its nominal frequency in the records.

#include "framework/status/catalogue/digitizer_steps.h"
#include "plugin/digitizer/calibration/successive_approximation.h"
#include "plugin/digitizer/calibration/tone_analysis.h"
#include "plugin/digitizer/calibration/yurn_manager.h"
#include "plugin/support/format_text.h"

namespace nZVHSDC4QLR100 {
namespace {

constexpr u32 kSampleCount = 1'000'000;
constexpr double kTuningTime = 1.5;                               // s
constexpr double kSmallestAmplitude = 0.07;                       // V rms
constexpr double kLargestRoughError = 1e4, kLargestError = 100.0; // Hz

constexpr tAttributeSetting kResets[]{{tScope::timing, kVcxoDacCode, kToDefault}};

}

void tYurnCalibrationManager::adjustVCXO(double stimulusFrequency, double range, double offset, tStatus2& status) {
    runStep(kResets, status, [&] {
        const tCalConstants& constants = *calConstants;
        hwsLogger.setStepName("_calAdjustVCXOImplementationBad");
        logHeading("Adjust VCXO", status);
        logBanner(status, "Cal Adjust VCXO called stimulus freq = %f", stimulusFrequency);
        if (stimulusFrequency != constants.vcxoNominal) return raise(status, kStimulusFrequencyNotNominal);

        beforeRuntimeReacquired(status);
        channelAttrs.set(kOfDevice, kCalSignalWaveform, tHsdCalSignalWaveform::none, status);
        configureImmediateRecord(kSampleCount, status);
        configureInput(0,
                       {offset - range / 2, offset + range / 2, constants.vcxoCutoff, lowImpedance,
                        static_cast<tCoupling>(constants.vcxoCoupling)},
                       status);

        const std::string subStep = format("Freq %f, Range %f, Offset %f", stimulusFrequency, range, offset);
        const auto measure = [&](u32 code, u32) { return tTrial{code, measureFrequencyError(code, subStep, status)}; };
        const auto keepsBit = [&](double error) { return constants.vcxoFlag ? error >= 0 : error <= 0; };
        const tTrial best = approximateSuccessively(constants.vcxoDacBits, measure, keepsBit, status).best;
        hwsLogger.endStep();
        logText(status, "Best DAC: x%x  (Err: %f Hz)\n\n", best.code, best.error);
        if (std::abs(best.error) > kLargestError) {
            logText(status, "** Err: Frequency error too high (> 100.0)\n");
            raise(status, kOscillatorNotAdjustable);
        }
        eepromMap->setUnsignedValue("10MhzVCXODac;", best.code, status);
        if (status.isNotFatal()) vcxoAdjusted = true;
    });
}

// In Hz, above the nominal frequency.
double tYurnCalibrationManager::measureFrequencyError(u32 code, const std::string& subStep, tStatus2& status) {
    channelAttrs.set(kOfTiming, kVcxoDacCode, code, status);
    const tWaveformInfo info = acquireSettled(kTuningTime, 0, kSampleCount, bytesPerSample, sampleBuffer, status);
    if (status.isFatal()) return 0.0;

    const tCalLogger::tRecord record{sampleBuffer.data(), info.actualSamples, info.xIncrement};
    hwsLogger.setSubStepName(subStep);
    hwsLogger.captureSettings(channelAttrs, channelNames[0], tCalLogger::kAllGroups, status);
    hwsLogger.logValue(tCalLogger::tKind::eightBytes, record, status);
    hwsLogger.logScaledValue(tCalLogger::tKind::eightBytes, record, info.gain, info.offset, status);
    hwsLogger.endSubStep();

    const double nominal = calConstants->vcxoNominal;
    tStatus2 dropped; // samples of another width show no stimulus
    const tToneAnalysis tone = withSamples(sampleBuffer, info.actualSamples, dropped, [&](auto samples) {
        return analyzeTone(samples, info.xIncrement, nominal);
    });
    if (const double amplitude = tone.deviation * info.gain; amplitude < kSmallestAmplitude) {
        logText(status, "** Err: No stimulus signal detected, or amplitude too small (%f, should be >= 0.070 Vrms)\n",
                amplitude);
    } else if (std::abs(tone.roughFrequency - nominal) > kLargestRoughError) {
        logText(status, "** Err: Incorrect stimulus frequency %f\n (should be %f Hz)", tone.roughFrequency, nominal);
    } else if (!tone.frequency) {
        logText(status, "** Err: Unable to detect stimulus frequency; DAC: 0x%x\n", code);
    } else {
        const double error = *tone.frequency - nominal;
        logText(status, "VCXO--> Try DAC: 0x%x Measured freq in MHz: %1.9f  (Err: %f Hz)\n", code,
                *tone.frequency / 1e6, error);
        return error;
    }
    raise(status, kStimulusNotDetected);
    return 0.0;
}

}

// Trims the varicap of each channel's attenuated path, until the internal square wave has no exponential tail.

#include "framework/status/catalogue/digitizer_steps.h"
#include "plugin/digitizer/calibration/signal_analysis.h"
#include "plugin/digitizer/calibration/successive_approximation.h"
#include "plugin/digitizer/calibration/yurn_manager.h"
#include "plugin/support/rounding.h"

namespace nZVHSDC4QLR100 {
namespace {

constexpr double kRecordTime = 0.00005;     // s
constexpr double kLargestTail = 15.0;       // in units of the samples
constexpr double kLargestLoadedRange = 2.0; // V; up to here the other channel's 50 ohms load the source

// clang-format off
constexpr tAttributeSetting kOnFallingEdge[]{
    {tScope::timing, kReferenceTriggerType,        tTriggerType::analogEdge},
    {tScope::timing, kReferenceTriggerAnalogSlope, tSlope::falling},
    {tScope::timing, kReferenceTriggerDelay,       1e-6},
    {tScope::device, kCalSignalWaveform,           tHsdCalSignalWaveform::squareWave},
    {tScope::device, kTestToneFrequency,           2000.0},
    {tScope::device, kTestToneDutyCycle,           50.0},
};
constexpr tAttributeSetting kResets[]{
    {tScope::channel, kTrimCap1Code,          kToDefault},
    {tScope::timing,  kReferenceTriggerDelay, kToDefault},
};
// clang-format on

}

tYurnCalibrationManager::tRecordTiming tYurnCalibrationManager::beginCapacitanceStep(double triggerLevel,
                                                                                     tStatus2& status) {
    hwsLogger.setStepName("calibrateVaricapBad");
    logHeading("Capacitance", status);
    logText(status, "%sAttenuated Path\n%s", kDashedLine, kDashedLine);

    const double rate = setMaximumSampleRate(status);
    if (!(rate > 0)) raise(status, kUnsupportedSamples);
    channelAttrs.set(kOfTiming, kSamplesPerChannel, u64{saturateToU32(rate * kRecordTime)}, status);
    const auto length = static_cast<u32>(channelAttrs.get(kOfTiming, kSamplesPerChannel, status));
    channelAttrs.apply(kOnFallingEdge, status);
    channelAttrs.set(kOfTiming, kReferenceTriggerAnalogLevel, triggerLevel, status);
    return {length, rate};
}

tTrial tYurnCalibrationManager::measureTail(u32 channel, u32 code, i32 bit, const tRecordTiming& timing,
                                            double timeConstant, tStatus2& status) {
    const tWaveformInfo record =
        acquireSettled(kCapacitanceSettlingTime, channel, timing.recordLength, bytesPerSample, sampleBuffer, status);
    if (status.isNotFatal()) logCapacitanceTrial(channel, bit, record, status);
    const double weight = getCodeWeight(status), lowest = -weight * codeCount / 2, highest = -lowest - weight;
    const auto isAtEnd = [&](double sample) { return codeCount != 0 && (sample <= lowest || sample >= highest); };
    return withSamples(sampleBuffer, record.actualSamples, status, [&](auto samples) {
        return tTrial{code, fitExponentialAmplitude(samples, 1 / timing.sampleRate, timeConstant),
                      std::ranges::any_of(samples, isAtEnd)};
    });
}

void tYurnCalibrationManager::checkCompensation(u32 channel, const tApproximation& search, double largestTail,
                                                tStatus2& status) {
    const auto refuse = [&](const char* reason) {
        logText(status, "** Err: %s.\n", reason);
        raise(status, kAttenuatorNotCompensated, tReport().onChannel(channelNames[channel]));
    };
    if (std::abs(search.best.error) >= largestTail)
        refuse("Attenuator capacitance calibration did not converge");
    else if (search.best.isClipped)
        refuse("The record of the best trial saturates the ADC");
    else if (search.highestError - search.lowestError <= getCodeWeight(status))
        refuse("The capacitance has no effect on the record");
}

void tYurnCalibrationManager::calibrateVaricap(double range, double amplitude, double bandwidth, tEntryNames entryNames,
                                               tStatus2& status) {
    requireEntries(entryNames.size(), channelCount, status);
    runStep(kResets, status, [&] {
        const tRecordTiming timing = beginCapacitanceStep(amplitude / 2, status);
        for (u32 channel = 0; channel < channelCount; ++channel)
            configureChannel({bandwidth, channel, highImpedance, range}, std::min(range, amplitude) / 2, tCoupling::dc,
                             status);
        for (u32 channel = 0; channel < channelCount; ++channel)
            trimVaricap(channel, range, timing, entryNames[channel], status);
        hwsLogger.endStep();
    });
}

void tYurnCalibrationManager::trimVaricap(u32 channel, double range, const tRecordTiming& timing,
                                          std::string_view entry, tStatus2& status) {
    channelAttrs.set(kOfTiming, kReferenceTriggerAnalogSource, channelNames[channel], status);
    channelAttrs.set(ofChannel(channel), kInputImpedance, highImpedance, status);
    if (range <= kLargestLoadedRange)
        channelAttrs.set(ofChannel(channel == 0 ? 1 : 0), kInputImpedance, lowImpedance, status);

    const auto measure = [&](u32 wanted, i32 bit) {
        const u32 code = std::max(wanted, calConstants->varicapReserved);
        channelAttrs.set(ofChannel(channel), kTrimCap1Code, code, status);
        const tTrial trial = measureTail(channel, code, bit, timing, calConstants->tauRange2V, status);
        logText(status, "Varicap %1.1fV ch%d-> Try DAC: x%x Err: %.1f\n", range, channel, code, trial.error);
        return trial;
    };
    const auto keepsBit = [](double tail) { return tail >= 0; };
    const tApproximation search = approximateSuccessively(calConstants->varicapBits, measure, keepsBit, status);
    const tTrial& best = search.best;
    logText(status, "Best DAC: x%x Err: %.1f\n\n", best.code, best.error);
    checkCompensation(channel, search, kLargestTail, status);
    eepromMap->setUnsignedValue(entry, best.code, status);
}

}

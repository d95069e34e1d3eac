// Trims the capacitors of the scope's attenuators, until the internal square wave has no exponential tail. The code of
// the search is split between two DACs.

#include "plugin/digitizer/calibration/lanvex_manager.h"
#include "plugin/digitizer/calibration/signal_analysis.h"
#include "plugin/digitizer/calibration/successive_approximation.h"

namespace nZVHSDC4QLR100 {
namespace {

constexpr double kRecordTime = 0.00005, kSettlingTime = 0.2; // s
constexpr double kBandwidth = 1e6;
constexpr double kLargestTail = 3.0; // in codes of the converter

// clang-format off
constexpr tAttributeSetting kOnFallingEdge[]{
    {tScope::timing, kReferenceTriggerType,        tTriggerType::analogEdge},
    {tScope::timing, kPretriggerSamples,           1},
    {tScope::timing, kReferenceTriggerAnalogSlope, tSlope::falling},
    {tScope::timing, kReferenceTriggerAnalogLevel, 0.0},
    {tScope::timing, kReferenceTriggerDelay,       1e-6},
    {tScope::device, kCalSignalWaveform,           tHsdCalSignalWaveform::squareWave},
    {tScope::device, kTestToneFrequency,           2000.0},
    {tScope::device, kTestToneDutyCycle,           50.0},
};
// clang-format on

}

void tLanvexCalibrationManager::doCalAdjustCompensationAttenuator(std::u16string_view channelText, double range,
                                                                  tStatus2& status) {
    const std::vector<u32> channels = parseChannels(channelText, status);
    if (status.isFatal()) return;
    logText(status, kDashedLine);
    for (const u32 channel : channels)
        logText(status, "Cal Adjust Compensation Attenuator called range=%.3f, channel=%d\n", range, channel);
    _calibrateTrimCapacitors(channels, range, status);
    logText(status, kDashedLine);
}

void tLanvexCalibrationManager::_calibrateTrimCapacitors(tChannels channels, double range, tStatus2& status) {
    hwsLogger.setStepName("calibrateVaricapBad");
    logHeading("Capacitance", status);
    logText(status, "%sAttenuated Path\n%s", kDashedLine, kDashedLine);

    const double rate = setMaximumSampleRate(status);
    if (!(rate > 0)) raise(status, kUnsupportedSamples);
    if (status.isNotFatal())
        channelAttrs.set(kOfTiming, kSamplesPerChannel, static_cast<u64>(rate * kRecordTime), status);
    const tRecordTiming timing{static_cast<u32>(channelAttrs.get(kOfTiming, kSamplesPerChannel, status)), rate};
    channelAttrs.apply(kOnFallingEdge, status);
    for (const u32 channel : channels)
        configureChannel({kBandwidth, channel, highImpedance, range}, 0.0, tCoupling::dc, status);

    for (const u32 channel : channels) trimChannel(channel, range, timing, status);

    hwsLogger.endStep();
    for (const u32 channel : channels) channelAttrs.reset(ofChannel(channel), kTrimCap1Code, status);
    channelAttrs.reset(kOfTiming, kReferenceTriggerDelay, status);
}

void tLanvexCalibrationManager::trimChannel(u32 channel, double range, const tRecordTiming& timing, tStatus2& status) {
    const u32 dacBits = calConstants->varicapBits, dacCodes = 1u << dacBits;
    const double timeConstant = range == 2.0 ? calConstants->tauRange2V : calConstants->tauOtherRanges;
    const auto measure = [&](u32 code, i32 bit) {
        channelAttrs.set(ofChannel(channel), kTrimCap1Code, code % dacCodes, status);
        channelAttrs.set(ofChannel(channel), kTrimCap2Code, code / dacCodes, status);
        settleAndRestart(kSettlingTime, status);
        const tWaveformInfo record =
            acquireRecord(channel, kRecordTimeout, timing.recordLength, bytesPerSample, sampleBuffer, status);
        stopTask(status);
        if (status.isNotFatal()) logCapacitanceTrial(channel, bit, record, status);
        const double tail = withSamples(sampleBuffer, record.actualSamples, status, [&](auto samples) {
            return fitExponentialAmplitude(samples, 1 / timing.sampleRate, timeConstant);
        });
        logText(status, "Varicap %1.1fV ch%d-> Try DAC: 0x%02x Err: %2.4e\n", range, channel, code, tail);
        return tTrial{code, tail};
    };

    channelAttrs.set(kOfTiming, kReferenceTriggerAnalogSource, channelNames[channel], status);
    tApproximation search = approximateSuccessively(
        2 * dacBits, measure, [](double tail) { return tail >= 0; }, status);
    if (search.code == 0) search.consider(measure(0, -1)); // the one code that no bit has tried
    const auto [code, tail] = search.best;
    logText(status, "Best DAC: 0x%02x Err: %2.4e\n", code, tail);
    if (std::abs(tail) >= kLargestTail) {
        logText(status, "** Err: Attenuator capacitance calibration did not converge.\n");
        raise(status, kAttenuatorNotCompensated, tReport().onChannel(channelNames[channel]));
    }

    logText(status, "Splitting DAC: 0x%02x -> DAC1: 0x%02x DAC2: 0x%02x\n", code, code % dacCodes, code / dacCodes);
    // The ranges up to 4 V share the codes of 2 V, the others those of 10 V.
    const std::string qualifiers = nZVHSDR4QLR100::channelKeyPart(channel, status) +
                                   nZVHSDR4QLR100::rangeKeyPart(range <= 4.0 ? 2.0 : 10.0, status);
    eepromMap->setUnsignedValue("TrimCap1;" + qualifiers, code % dacCodes, status);
    eepromMap->setUnsignedValue("TrimCap2;" + qualifiers, code / dacCodes, status);
    logText(status, "\n");
}

}

// Matches the capacitance of each channel's unattenuated path to that of its attenuated one. All channels share the
// test tone, so the neighbouring channel shows how a channel loads it.

#include "framework/status/catalogue/digitizer_steps.h"
#include "plugin/digitizer/calibration/signal_analysis.h"
#include "plugin/digitizer/calibration/successive_approximation.h"
#include "plugin/digitizer/calibration/yurn_manager.h"

namespace nZVHSDC4QLR100 {
namespace {

// At the sample rate of 2e6 and the tone frequency of 1000 set below, a record lasts 50 ms and
// holds 50 whole periods of the tone.
constexpr u32 kSampleCount = 100'000;
constexpr u32 kDacBits = 12, kLowestCode = 0x200;
constexpr double kLargestMismatch = 0.25;

// clang-format off
constexpr tAttributeSetting kOnTestTone[]{
    {tScope::timing,  kSampleClockRate,               2e6},
    {tScope::timing,  kSamplesPerChannel,             kSampleCount},
    {tScope::timing,  kReferenceTriggerType,          tTriggerType::digitalEdge},
    {tScope::timing,  kReferenceTriggerDigitalSource, u"TestTone"},
    {tScope::timing,  kReferenceTriggerDigitalEdge,   tEdge::rising},
    {tScope::device,  kCalSignalWaveform,             tHsdCalSignalWaveform::testTone},
    {tScope::device,  kTestToneFrequency,             1000.0},
    {tScope::device,  kTestToneDutyCycle,             50.0},
};
// clang-format on
constexpr double kCutoff = 1e8; // Hz
constexpr tAttributeSetting kResets[]{{tScope::channel, kTrimCap1Code, kToDefault}};

}

void tYurnCalibrationManager::matchVaricap(double searchRange, double referenceRange, double neighbourRange,
                                           tEntryNames entryNames, tStatus2& status) {
    requireEntries(entryNames.size(), channelCount, status);
    runStep(kResets, status, [&] {
        hwsLogger.setStepName("_matchVaricapBad");
        logText(status, "%sUnattenuated Path\n%s", kDashedLine, kDashedLine);
        channelAttrs.apply(kOnTestTone, status);
        // All inputs go on the neighbour range before the first match, because each channel serves
        // as the neighbour of the one before it.
        for (u32 channel = 0; channel < channelCount; ++channel)
            configureInput(channel, {-neighbourRange / 2, neighbourRange / 2, kCutoff, highImpedance}, status);
        for (u32 channel = 0; channel < channelCount; ++channel) {
            // Matching leaves a channel on the search range, so a neighbour that was matched
            // already, as channel 0 is for the last channel, has to go back to its own range. The
            // neighbour comes first: with a single channel both calls address the same input, and
            // the reference range must win.
            setLimits((channel + 1) % channelCount, -neighbourRange / 2, neighbourRange / 2, status);
            setLimits(channel, -referenceRange / 2, referenceRange / 2, status);
            matchChannel(channel, searchRange, entryNames[channel], status);
        }
    });
}

// The channel is on the reference range. Samples are of 16 bits, whatever the converter has.
void tYurnCalibrationManager::matchChannel(u32 channel, double searchRange, std::string_view entry, tStatus2& status) {
    const u32 neighbour = (channel + 1) % channelCount;
    // The reference is taken before the channel leaves the reference range. It stays in
    // sampleBuffer during the whole search, while the trials overwrite only secondBuffer.
    const tWaveformInfo reference = acquireSettled(0.0, neighbour, kSampleCount, sizeof(i16), sampleBuffer, status);
    setLimits(channel, -searchRange / 2, searchRange / 2, status);

    const auto measure = [&](u32 trial, i32 bit) {
        // A trial below the lowest code is measured at that code, and the result carries the code
        // really used: trial 0x100 is set, logged and returned as 0x200.
        const u32 code = std::max(trial, kLowestCode);
        channelAttrs.set(ofChannel(channel), kTrimCap1Code, code, status);
        const tWaveformInfo record =
            acquireSettled(kCapacitanceSettlingTime, neighbour, kSampleCount, sizeof(i16), secondBuffer, status);
        if (status.isFatal()) return tTrial();
        logCapacitanceTrial(channel, bit, reference, status);

        // The fit pairs the samples by index, so both records are cut to the shorter one and to
        // the size that was requested.
        const u32 count = std::min({reference.actualSamples, record.actualSamples, kSampleCount});
        const auto line = fitLine({sampleBuffer.data<i16>(), count}, {secondBuffer.data<i16>(), count});
        if (!line || reference.gain == 0) {
            raise(status, kTestToneNotComparable, tReport().onChannel(channelNames[channel]));
            return tTrial();
        }
        // The slope relates codes to codes, and the two gains turn it into volts per volt. With
        // equal gains a slope of 1.02 gives a ratio of 1.02 and an error of 0.02. A constant
        // offset between the records does not change the slope.
        const double ratio = line->slope * record.gain / reference.gain;
        logText(status, "Varicap %1.1fV ch%d-> Try DAC: x%x Ratio: %.7f\n", searchRange, channel, code, ratio);
        return tTrial{code, ratio - 1};
    };
    // A bit stays while the tone on the neighbour is no larger than in the reference; an exact
    // match keeps it too.
    const auto keepsBit = [](double mismatch) { return mismatch <= 0; };
    const tTrial best = approximateSuccessively(kDacBits, measure, keepsBit, status).best;
    channelAttrs.reset(ofChannel(channel), kTrimCap1Code, status);
    logText(status, "Best DAC: x%x\n\n", best.code);
    // Ratios up to 0.75 and from 1.25 on count as not matched, the two limits included.
    if (std::abs(best.error) >= kLargestMismatch) {
        logText(status, "** Err: Capacitance matching did not converge.\n");
        raise(status, kCapacitanceNotMatched, tReport().onChannel(channelNames[channel]));
    }
    eepromMap->setUnsignedValue(entry, best.code, status);
}

}

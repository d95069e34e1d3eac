/*
 * Simulates a digitizer whose true constants are hidden from the calibration, which has to find
 * them from records. Requested attributes gather in `compiled` and take effect as `setup` on
 * commit(); start() stamps the clock, and the records finished since then follow from the trigger
 * period. fetch() builds the analog signal for the committed setup, applies the hidden errors,
 * quantizes it and reports it with the stored scaling. What separates stored from hidden values is
 * thus what a step must measure. Each commit and fetch passes through failIfDue(), where a test
 * can make one fail.
 */
#include "tests/plugin/digitizer/calibration/steps/family_digitizer.h"

#include "plugin/settings/fields/digitizer/requests.h"

#include <cmath>
#include <cstring>
#include <numbers>

namespace {

constexpr double kTurn = 2 * std::numbers::pi;
constexpr double kEdgeTime = 10e-9, kTailTime = 4.7e-6; // s
// Dividing elapsed time by it gives zero records, and it exceeds a finite timeout, so a trigger
// that never comes needs no case of its own.
constexpr double kNever = std::numeric_limits<double>::infinity();

// The index counts elements, not bytes. Copying the bytes avoids any demand on the alignment of
// the target.
template <class T> void put(std::span<u8> target, u32 index, T value) {
    std::memcpy(target.data() + index * sizeof value, &value, sizeof value);
}

}

// The path changes the span slightly, so a step that reuses the result of one path for another is
// found out. At range 10, 50 ohms and 1e8 Hz it adds 0.01 + 0.02 + 0.005, which gives 10 * (span +
// 0.035).
double tHiddenConstants::getActualRange(const tInputPath& path) const {
    const double ofPath = (path.range > 1 ? 0.01 : 0) + (path.impedance < 1e6 ? 0.02 : 0);
    return path.range * (channels[path.channel].span + ofPath + (path.bandwidth > 2e7 ? 0.005 : 0));
}

double tHiddenConstants::getZeroCode(const tInputPath& path) const {
    const double ofPath = (path.range > 1 ? -6.2 : 0) + (path.impedance < 1e6 ? 9.1 : 0);
    return channels[path.channel].zeroCode + ofPath + (path.bandwidth > 2e7 ? 3.3 : 0);
}

// Each pair of slope and threshold has its own constants. The shift is 0, 3, 6 or 9 codes; at 9
// the DAC range grows by 27.
tHiddenConstants::tSource tHiddenConstants::getSource(u32 source, tSlope slope, tEdgeTriggerCondition threshold) const {
    const double shift =
        (slope == tSlope::rising ? 0 : 6) + (threshold == tEdgeTriggerCondition::highThreshold ? 0 : 3);
    return {sources[source].midCode + shift, sources[source].dacRange + 3 * shift,
            ofEdge(sources[source].delay, slope)};
}

void tFamilyDigitizer::failIfDue(tStatus2& status) {
    // Zero lets the next request fail, 4 the fifth. Resetting before the error is raised makes it
    // happen once.
    if (!requestsUntilFailure || (*requestsUntilFailure)-- > 0) return;
    requestsUntilFailure.reset();
    raise(status, kInjected);
}

void tFamilyDigitizer::commit(tStatus2& status) {
    failIfDue(status);
    // After an error, whether injected or already in the status, the previous setup stays in
    // force.
    if (status.isNotFatal()) setup = compiled;
}

void tFamilyDigitizer::start() {
    isRunning = true;
    hasDacTriggered = false;
    startCounter = getClock().getCounter();
}

double tFamilyDigitizer::getDcLevel() const {
    if (setup.waveform == tHsdCalSignalWaveform::none) return externalVolts;
    return setup.waveform == tHsdCalSignalWaveform::dc ? setup.sourceLevel * hidden.sourceScale : 0.0;
}

double tFamilyDigitizer::getThreshold(u32 code) const {
    const u32 source = setup.triggerSource;
    const double span = source == kTrigSource ? 10.0 : hidden.getActualRange(setup.channels[source].path);
    const auto dac = hidden.getSource(source, setup.slope, setup.threshold);
    // A higher code gives a lower threshold, and midCode itself gives 0 V.
    return (dac.midCode - code) * span / dac.dacRange;
}

void tFamilyDigitizer::setTriggerDac(tEdgeTriggerCondition threshold, u32 code) {
    // A code for the threshold that is not in use, or for a setup without a trigger DAC, has no
    // effect.
    if (threshold != setup.threshold || !setup.triggerDacCode) return;
    // Moving the threshold across a constant level acts like an edge: passing from above to below
    // it is a rising one, the reverse a falling one. The old code has to be compared before it is
    // replaced.
    const bool wasAbove = getThreshold(*setup.triggerDacCode) > getDcLevel(),
               isAbove = getThreshold(code) > getDcLevel();
    // Stays set until the next start(), even if the threshold moves back.
    hasDacTriggered |= isRunning && wasAbove != isAbove && wasAbove == (setup.slope == tSlope::rising);
    setup.triggerDacCode = code;
}

// Seconds from one record to the next.
double tFamilyDigitizer::getTriggerPeriod() const {
    const double ofSource = 1 / (setup.sourceFrequency * hidden.frequencyScale);
    if (setup.triggerType == tTriggerType::digitalEdge) return setup.isLockedToTone ? ofSource : kNever;
    // Without an edge to wait for, records follow each other with no delay.
    if (setup.triggerType != tTriggerType::analogEdge) return 0;
    if (setup.triggerDacCode) return hasDacTriggered ? 0 : kNever;
    // A level at or beyond either end of the square wave is never crossed.
    const bool crosses = setup.waveform == tHsdCalSignalWaveform::squareWave && setup.triggerLevel > 0 &&
                         setup.triggerLevel < getSquareHeight();
    return crosses || setup.isProcessed ? ofSource : kNever;
}

u32 tFamilyDigitizer::countRecords() const {
    // The added nanosecond keeps elapsed time above zero, as a period of 0 would otherwise give 0
    // / 0 right after the start.
    const double elapsed = 1e-9 * static_cast<double>(getClock().getCounter() - startCounter + 1);
    // Limited before the cast, because the quotient is infinite for a period of 0 and would not
    // convert.
    return isRunning ? static_cast<u32>(std::min<double>(elapsed / getTriggerPeriod(), setup.recordCount)) : 0;
}

u32 tFamilyDigitizer::getTdcValue(u32 record, tStatus2& status) const {
    if (record >= countRecords()) raise(status, kTimedOut);
    // Scatters the values over the range, both ends included, and repeatably. With equal ends the
    // modulus is 1 and each record gives lowestTdc.
    return hidden.lowestTdc + (record * 7919 + 13) % (hidden.highestTdc - hidden.lowestTdc + 1);
}

double tFamilyDigitizer::getStartTime(const tGroupedFetchRecord& wanted) const {
    double samples = -static_cast<double>(setup.pretriggerSamples);
    // Lets the trigger fall elsewhere between two samples in each record: 0.3, 0.918 and 0.536 of
    // a sample for the first three.
    if (setup.triggerType == tTriggerType::analogEdge) samples += std::fmod(0.3 + 0.618 * wanted.firstRecord, 1.0);
    if (setup.triggerType == tTriggerType::immediate && wanted.relativeToCode == nZVHSDR4QLR100::nRelativeTo::kStart)
        samples += 1 - hidden.immediateSamples;
    return samples / setup.rate + setup.triggerDelay;
}

// The edge that has triggered. Behind a falling one the attenuator settles.
std::function<double(double)> tFamilyDigitizer::getEdge(u32 channel) const {
    const tFamilySetup::tChannel& input = setup.channels[channel];
    // Sums the delays that apply to this setup and takes off the stored correction, so the
    // crossing lies at time 0 once that correction is right.
    const double crossing = hidden.getSource(setup.triggerSource, setup.slope, setup.threshold).delay +
                            hidden.ofEdge(setup.hasHysteresis ? hidden.hysteresisDelay : 0, setup.slope) +
                            hidden.ofEdge(setup.usesTdc ? 0 : hidden.noTdcDelay, setup.slope) +
                            (setup.isProcessed ? hidden.processingDelay : 0) - setup.storedDelay;
    const double low = setup.isProcessed ? -1.0 : 0.0, high = setup.isProcessed ? 1.0 : getSquareHeight();
    const double level = setup.triggerLevel,
                 slope = (setup.slope == tSlope::rising ? 1 : -1) * (high - low) / kEdgeTime;
    // Vanishes when the varicap code matches the hidden one, and changes sign with the direction
    // of the error. At range 10, ten codes give 1 V.
    const double tail = 0.01 * input.path.range * (hidden.channels[channel].varicapCode - input.varicapCode);
    return [=](double time) {
        const double volts = std::clamp(level + slope * (time - crossing), low, high);
        return slope < 0 && time > crossing + kEdgeTime ? volts + tail * std::exp(-time / kTailTime) : volts;
    };
}

std::function<double(double)> tFamilyDigitizer::getSignal(u32 channel) {
    const auto sine = [](double mean, double amplitude, double frequency, double phase) {
        return [=](double time) { return mean + amplitude * std::sin(kTurn * (frequency * time + phase)); };
    };
    if (setup.isProcessed || setup.waveform == tHsdCalSignalWaveform::squareWave) return getEdge(channel);
    if (setup.waveform == tHsdCalSignalWaveform::testTone) {
        const u32 other = (channel + 1) % model.channelCount;
        // The mismatch of the other channel disturbs the tone on this one, and just while that
        // channel is on the first range. A mismatch of 100 codes makes the tone exp(0.1), or about
        // 1.105 times, as large.
        const double mismatch = setup.channels[other].varicapCode - hidden.channels[other].matchingCode;
        const double ratio = setup.channels[other].path.range == kFamilyRanges[0] ? std::exp(1e-3 * mismatch) : 1.0;
        // A tone that the trigger is locked to starts at the same phase in each record, any other
        // at a random one.
        return sine(0, ratio * hidden.toneAmplitude, setup.sourceFrequency, setup.isLockedToTone ? 0 : getRandom());
    }
    double volts = setup.channels[channel].isDcCoupled ? getDcLevel() : 0.0;
    // One code of the VCXO moves the apparent frequency by 20 Hz, so five codes make 100 Hz.
    if (setup.waveform == tHsdCalSignalWaveform::none && channel == 0 && sineAmplitude != 0)
        return sine(volts, sineAmplitude, sineFrequency + 20 * (hidden.vcxoCode - setup.vcxoCode), getRandom());

    // The source has 50 ohms itself.
    const auto loads = [](const tFamilySetup::tChannel& input) {
        return input.isEnabled && input.path.impedance < 1e6;
    };
    if (setup.waveform == tHsdCalSignalWaveform::dc) {
        // Inputs of 50 ohms divide the voltage with the source: one halves it, two leave a third.
        // Even an enabled channel that is not being fetched counts.
        volts /= 1 + static_cast<double>(std::ranges::count_if(setup.channels, loads));
        if (loads(setup.channels[channel])) volts *= hidden.channels[channel].rangeScale;
    }
    return [=](double) { return volts; };
}

tWaveformInfo tFamilyDigitizer::fetch(u32 channel, double timeout, const tGroupedFetchRecord& wanted,
                                      std::span<u8> target, tStatus2& status) {
    const u32 bytes = wanted.readDataType.code;
    // The caller may get fewer samples than it asked for and has to go by actualSamples.
    const u32 count = std::min({wanted.fetchSampleCountA, setup.recordLength, model.longestRecord});
    // Comes before the checks, so an invalid request uses up a count as well.
    failIfDue(status);
    if (!isRunning) raise(status, kWrongState);
    if (!setup.channels.at(channel).isEnabled || wanted.firstRecord >= setup.recordCount ||
        target.size() < count * bytes)
        raise(status, kOutOfRange);
    // Record n is complete after n + 1 periods. This check must precede the wait below, which
    // would not end for a trigger that never comes.
    if (getTriggerPeriod() * (wanted.firstRecord + 1) > timeout) raise(status, kTimedOut);
    if (status.isFatal()) return {};
    while (countRecords() <= wanted.firstRecord) getClock().sleep(static_cast<u64>(1e9 * getTriggerPeriod()));

    const tFamilySetup::tChannel& input = setup.channels[channel];
    const tHiddenConstants::tChannel& errors = hidden.channels[channel];
    // Codes follow the true range, whereas the gain reported below follows the stored one. Their
    // ratio is the error that the range calibration removes.
    const double codes = std::exp2(model.resolution), codesPerVolt = codes / hidden.getActualRange(input.path);
    // Moves the record by the distance of the offset DAC from its zero code, scaled from DAC codes
    // to ADC codes.
    const double shift =
        errors.dacPolarity * (input.offsetDacCode - hidden.getZeroCode(input.path)) * codes / errors.dacRange;
    // Left-justified samples fill the upper bits: 12 bits in two bytes are multiplied by 16. The
    // gain is divided by the same weight, so the volts do not change.
    const double weight = model.isLeftJustified && bytes < 8 ? std::exp2(8.0 * bytes - model.resolution) : 1.0;
    const tWaveformInfo info{.relativeInitialX = getStartTime(wanted),
                             .xIncrement = 1 / setup.rate,
                             .actualSamples = count,
                             .offset = input.storedOffset,
                             .gain = hidden.reportsGain ? input.storedRange / codes / weight : 0.0};
    const auto signal = getSignal(channel);
    for (u32 i = 0; i < count; ++i) {
        const double exact = signal(info.relativeInitialX + i * info.xIncrement) * codesPerVolt - shift;
        // The noise spans half its amplitude to either side; adding 0.5 before floor rounds to the
        // nearest code.
        const double code = std::floor(exact + hidden.noise * (getRandom() - 0.5) + 0.5);
        // Saturates like a converter, at -2048 and 2047 for 12 bits, which also keeps the casts
        // below within their types.
        const double sample = weight * std::clamp(code, -codes / 2, codes / 2 - 1);
        switch (bytes) {
        case 1: put(target, i, static_cast<i8>(sample)); break;
        case 2: put(target, i, static_cast<i16>(sample)); break;
        case 4: put(target, i, static_cast<i32>(sample)); break;
        // Samples of eight bytes are volts, already scaled with the stored gain and offset.
        case 8: put(target, i, sample * info.gain + info.offset); break;
        }
    }
    return info;
}

#include "plugin/digitizer/calibration/yurn_manager.h"

#include "plugin/digitizer/calibration/signal_analysis.h"
#include "plugin/digitizer/graph/approx_value.h"
#include "plugin/support/format_text.h"
#include "plugin/support/rounding.h"

REGISTER_CLASS(nZVHSDC4QLR100, tYurnCalibrationManager);

namespace nZVHSDC4QLR100 {
namespace {

// clang-format off
constexpr tAttributeSetting kCommonDefaults[]{
    {tScope::device, kOption6539,                       kToDefault},
    {tScope::timing, kRecordCount,                      kToDefault},
    {tScope::device, kFetchFirstRecord,                 kToDefault},
    {tScope::timing, kSamplesPerChannel,                kToDefault},
    {tScope::timing, kSampleClockRate,                  kToDefault},
    {tScope::timing, kOption4903,                       kToDefault},
    {tScope::timing, kPretriggerSamples,                kToDefault},
    {tScope::timing, kReferenceTriggerType,             kToDefault},
    {tScope::timing, kReferenceTriggerAnalogSlope,      kToDefault},
    {tScope::timing, kReferenceTriggerAnalogLevel,      kToDefault},
    {tScope::timing, kReferenceTriggerAnalogHysteresis, kToDefault},
    {tScope::timing, kEdgeTriggerCondition,             kToDefault},
    {tScope::timing, kReferenceTriggerDelay,            kToDefault},
    {tScope::timing, kExternalTriggerImpedance,         kToDefault},
    {tScope::timing, kOption5252,                       kToDefault},
    {tScope::timing, kHighThresholdDacCode,             kToDefault},
    {tScope::timing, kLowThresholdDacCode,              kToDefault},
    {tScope::device, kCalSignalWaveform,                tHsdCalSignalWaveform::ground},
    {tScope::device, kTestToneFrequency,                kToDefault},
    {tScope::device, kTestToneDutyCycle,                kToDefault},
    {tScope::device, kCalSignalGain,                    kToDefault},
};
constexpr tAttributeSetting kChannelDefaults[]{
    {tScope::channel, kChannelEnabled, kToDefault},
    {tScope::channel, kCoupling,       kToDefault},
    {tScope::channel, kMaximum,        kToDefault},
    {tScope::channel, kMinimum,        kToDefault},
    {tScope::channel, kFilterEnable,   kToDefault},
    {tScope::channel, kInputImpedance, kToDefault},
    {tScope::channel, kTrimCap1Code,   kToDefault},
    {tScope::channel, kOffsetDacCode,  kToDefault},
};
constexpr tAttributeSetting kFamilyDefaults[]{
    {tScope::timing, kRisMethod,                    kToDefault},
    {tScope::timing, kOption4905,                   kToDefault},
    {tScope::timing, kUseTdc,                       kToDefault},
    {tScope::timing, kReferenceTriggerAnalogSource, kToDefault},
    {tScope::timing, kReferenceTableValue,          kToDefault},
    {tScope::timing, kReferenceAuxValue,            kToDefault},
    {tScope::timing, kReferenceClockSource,         kToDefault},
    {tScope::timing, kReferenceClockRate,           kToDefault},
    {tScope::timing, kVcxoDacCode,                  kToDefault},
};
// clang-format on

}

std::string tInputPath::getEntryName(std::string_view baseName, tStatus2& status) const {
    using namespace nZVHSDR4QLR100;
    return std::string(baseName) + bandwidthKeyPart(bandwidth, status) + channelKeyPart(channel, status) +
           impedanceKeyPart(impedance, status) + rangeKeyPart(range, status);
}

u32 getFilterEnable(double bandwidth) { return !nZVHSDE4QLR100::valueApproxGreater(bandwidth, {2e7}); }

void tYurnCalibrationManager::onExternalSessionOpened(tStatus2&) {
    vcxoAdjusted = rangeAdjustBegun = rangeAdjusted = false;
    references.clear();
}

void tYurnCalibrationManager::onEepromReset(tStatus2&) { vcxoAdjusted = rangeAdjusted = true; }

void tYurnCalibrationManager::beforeExternalCommit(tStatus2& status) {
    if (rangeAdjustBegun && !rangeAdjusted) raise(status, kRangeAdjustmentUnfinished);
    if (!rangeAdjusted) eepromMap->revertAreaToStored("kExtCal2;", status);
    if (!vcxoAdjusted) eepromMap->revertAreaToStored("kExtCal1;", status);
    calibrationComplete = rangeAdjusted && vcxoAdjusted && status.isNotFatal();
}

void tYurnCalibrationManager::afterRuntimeAcquired(tStatus2& status) {
    const auto& impedances = calConstants->impedances;
    channelAttrs.set(kOfDevice, kCalSignalWaveform, tHsdCalSignalWaveform::ground, status);
    for (u32 channel = 0; channel < channelCount; ++channel)
        channelAttrs.set(ofChannel(channel), kInputImpedance, impedances.empty() ? highImpedance : impedances[0],
                         status);
    commitTask(status);
    waitSeconds(1.0, status);
}

void tYurnCalibrationManager::beforeRuntimeReacquired(tStatus2& status) {
    channelAttrs.apply(kFamilyDefaults, status);
    channelAttrs.set(kOfTiming, kVcxoPhaseDacCode, calConstants->valueA, status);
    restoreCommonAttributes(status);
}

void tYurnCalibrationManager::restoreCommonAttributes(tStatus2& status) {
    channelAttrs.apply(kCommonDefaults, status);
    for (u32 channel = 0; channel < channelCount; ++channel)
        channelAttrs.apply(kChannelDefaults, channelNames[channel], status);
    const tDataJustification justification = channelAttrs.get(kOfDevice, kSampleJustification, status);
    if (status.isNotFatal()) leftJustified = justification == tDataJustification::left;
}

double tYurnCalibrationManager::setMaximumSampleRate(tStatus2& status) {
    const double rate = channelAttrs.get(kOfTiming, kOnboardTimebaseRate, status);
    channelAttrs.set(kOfTiming, kSampleClockRate, rate, status);
    return rate;
}

void tYurnCalibrationManager::configureChannel(const tInputPath& path, double offset, std::optional<tCoupling> coupling,
                                               tStatus2& status) {
    if (path.channel >= channelCount) raise(status, kNoSuchCalibrationChannel);
    if (!isReady(status)) return;
    if (coupling) channelAttrs.set(ofChannel(path.channel), kCoupling, *coupling, status);
    channelAttrs.apply({{tScope::channel, kChannelEnabled, 1},
                        {tScope::channel, kMaximum, offset + path.range / 2},
                        {tScope::channel, kMinimum, offset - path.range / 2},
                        {tScope::channel, kFilterEnable, getFilterEnable(path.bandwidth)},
                        {tScope::channel, kInputImpedance, path.impedance}},
                       channelNames[path.channel], status);
}

void tYurnCalibrationManager::waitSeconds(double seconds, const tStatus2& status) {
    if (status.isNotFatal()) waitFor(static_cast<u64>(std::ceil(1000 * seconds)), tTimerTimeUnit::milliseconds);
}

void tYurnCalibrationManager::settleAndRestart(double seconds, tStatus2& status) {
    commitTask(status);
    waitSeconds(seconds, status);
    restartTask(status);
}

void tYurnCalibrationManager::logCapacitanceTrial(u32 channel, i32 bit, const tWaveformInfo& record, tStatus2& status) {
    hwsLogger.captureSettings(channelAttrs, channelNames[channel], tCalLogger::kTrigger | tCalLogger::kVaricap, status);
    hwsLogger.logNote(noteText, format("Channel %d, Bitnum %d", channel, bit),
                      {sampleBuffer.data(), record.actualSamples, record.xIncrement}, status);
    hwsLogger.endSubStep();
}

void tYurnCalibrationManager::_disconnectCalSource(tStatus2& status) {
    channelAttrs.set(kOfDevice, kCalSignalWaveform, tHsdCalSignalWaveform::none, status);
    commitTask(status);
    waitSeconds(2 * settlingTime, status);
}

tYurnCalibrationManager::tRecordTiming tYurnCalibrationManager::_configureAcquisition(const tAcquisition& wanted,
                                                                                      tStatus2& status) {
    const double rate = setMaximumSampleRate(status);
    const u32 length = saturateToU32(wanted.time * rate);
    channelAttrs.apply(
        {{tScope::timing, kSamplesPerChannel, length}, {tScope::timing, kReferenceTriggerType, wanted.triggerType}},
        status);
    if (wanted.triggerType != tTriggerType::immediate)
        channelAttrs.apply({{tScope::timing, kReferenceTriggerAnalogSlope, wanted.slope},
                            {tScope::timing, kReferenceTriggerAnalogLevel, wanted.triggerLevel},
                            {tScope::timing, kReferenceTriggerAnalogHysteresis, 0.0}},
                           status);
    for (u32 index = 0; index < wanted.channelCount && status.isNotFatal(); ++index)
        configureChannel({wanted.bandwidth, wanted.firstChannel + index, wanted.impedance, wanted.range}, wanted.offset,
                         wanted.coupling, status);
    return {length, rate};
}

u32 tYurnCalibrationManager::_channelIndex(std::u16string_view name, tStatus2& status) const {
    u32 found = 0xFFFFFFFF;
    guarded(status, [&] {
        for (u32 channel = 0; channel + 1 < channelNames.size(); ++channel)
            if (compareCaseInsensitive(name, channelNames[channel]) == 0 || name == toUtf16(std::to_string(channel)))
                found = channel;
        if (name.empty()) found = 0;
        if (found >= channelCount) raise(status, kUnknownCalibrationChannel, tReport().onChannel(std::u16string(name)));
    });
    return found;
}

double tYurnCalibrationManager::getCodeWeight(tStatus2& status) {
    if (!leftJustified) return 1.0;
    return std::exp2(8.0 * bytesPerSample - channelAttrs.get(kOfDevice, kDigitizerResolution, status));
}

double tYurnCalibrationManager::_measureAverage(u32 sampleCount, u32 channel, tStatus2& status, double* gain,
                                                double* offset) {
    if (channel >= channelCount) raise(status, kNoSuchCalibrationChannel);
    return guarded(status, [&] {
        const double codeWeight = getCodeWeight(status);
        const tWaveformInfo info =
            acquireRecord(channel, kRecordTimeout, sampleCount, bytesPerSample, sampleBuffer, status);
        if (status.isFatal()) return 0.0;

        const tCalLogger::tRecord record{sampleBuffer.data(), info.actualSamples, info.xIncrement};
        hwsLogger.captureSettings(channelAttrs, channelNames[channel], tCalLogger::kAllGroups, status);
        switch (bytesPerSample) {
        case 1: hwsLogger.logScaledValue(tCalLogger::tKind::oneByte, record, info.gain, info.offset, status); break;
        case 2: hwsLogger.logValue(tCalLogger::tKind::twoBytes, record, status); break;
        case 4: hwsLogger.logValue(tCalLogger::tKind::fourBytes, record, status); break;
        }
        hwsLogger.endSubStep();

        if (gain) *gain = codeWeight * info.gain;
        if (offset) *offset = info.offset;
        return withSamples(sampleBuffer, info.actualSamples, status,
                           [&](auto samples) { return meanOfSamples(samples) / codeWeight; });
    });
}

}

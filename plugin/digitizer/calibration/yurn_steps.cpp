// What the steps of the first digitizer family have in common.

#include "framework/status/always.h"
#include "framework/status/catalogue/digitizer_calibration.h"
#include "framework/status/catalogue/digitizer_steps.h"
#include "plugin/digitizer/calibration/yurn_manager.h"
#include "plugin/support/format_text.h"

namespace nZVHSDC4QLR100 {

// Holds the parts that calibration steps share: restoring settings after a step, checking
// arguments, configuring inputs, and running an acquisition with a read inside it. A step ends in
// finishStep, which stops the task first and then writes the reset table under a status of its
// own, so the reset does not run on the step's status. Only a fatal step status also leads to
// restoreTask. The reading methods pass runAcquisition a callback that fetches the data, and
// getVolts then exposes the samples left in the shared sampleBuffer.
void tYurnCalibrationManager::finishStep(tSettings resets, tStatus2& status) {
    stopTask(status);
    always(status, [&](tStatus2& own) { applyToAllChannels(resets, own); });
    if (status.isFatal()) restoreTask();
}

void tYurnCalibrationManager::applyToAllChannels(tSettings table, tStatus2& status) {
    // A row of channel scope is applied once for each channel, other rows once in total. With two
    // channels, one channel row and one timing row make three calls.
    for (const tAttributeSetting& row : table)
        for (u32 channel = 0; channel < (row.scope == tScope::channel ? channelCount : 1); ++channel)
            channelAttrs.apply({row}, channelNames[channel], status);
}

void tYurnCalibrationManager::requireEntries(std::size_t count, std::size_t needed, tStatus2& status,
                                             std::source_location where) {
    if (count < needed) raise(status, kCalibrationListTooShort, where);
}

void tYurnCalibrationManager::checkChannels(const tMeasurement& measurement, tStatus2& status) const {
    // Added in 64 bits, so a huge first channel cannot wrap round and pass. With two channels,
    // first 1 and count 1 give 2 and pass, while count 2 gives 3 and raises.
    if (u64{measurement.firstChannel} + measurement.channelCount > channelCount)
        raise(status, kNoSuchCalibrationChannel);
}

void tYurnCalibrationManager::reportMarginal(const tMarginalResult& result, bool isError, u32 channel, tStatus2& status,
                                             std::source_location where) {
    // The line is passed as an argument to "%s", so a percent sign in it is printed and not read
    // as a format.
    logText(status, "%s", isError ? result.errorLine : result.warningLine);
    raise(status, isError ? result.error : result.warning, tReport().onChannel(channelNames[channel]), where);
}

void tYurnCalibrationManager::configureInput(u32 channel, const tInput& input, tStatus2& status) {
    setLimits(channel, input.minimum, input.maximum, status);
    channelAttrs.apply({{tScope::channel, kChannelEnabled, 1},
                        {tScope::channel, kCoupling, input.coupling},
                        {tScope::channel, kFilterCutoff, input.cutoff},
                        {tScope::channel, kInputImpedance, input.impedance}},
                       channelNames[channel], status);
}

void tYurnCalibrationManager::setLimits(u32 channel, double minimum, double maximum, tStatus2& status) {
    channelAttrs.set(ofChannel(channel), kMaximum, maximum, status);
    channelAttrs.set(ofChannel(channel), kMinimum, minimum, status);
}

double tYurnCalibrationManager::configureImmediateRecord(u32 sampleCount, tStatus2& status) {
    const double rate = setMaximumSampleRate(status);
    channelAttrs.apply({{tScope::timing, kSamplesPerChannel, sampleCount},
                        {tScope::timing, kReferenceTriggerType, tTriggerType::immediate}},
                       status);
    return rate;
}

double tYurnCalibrationManager::setSourceLevel(double level, tStatus2& status) {
    channelAttrs.set(kOfDevice, kCalSignalWaveform, tHsdCalSignalWaveform::dc, status);
    channelAttrs.set(kOfDevice, kCalSignalGain, level, status);
    // Callers get the level that the attribute reads back, which need not equal the one requested.
    return channelAttrs.get(kOfDevice, kCalSignalGain, status);
}

tWaveformInfo tYurnCalibrationManager::acquireSettled(double seconds, u32 channel, u32 sampleCount, u32 sampleBytes,
                                                      tCachedArray& buffer, tStatus2& status) {
    tWaveformInfo record;
    runAcquisition(seconds, status,
                   [&] { record = acquireRecord(channel, kRecordTimeout, sampleCount, sampleBytes, buffer, status); });
    return record;
}

std::vector<double> tYurnCalibrationManager::measureChannels(const tMeasurement& measurement, double seconds,
                                                             const std::string& label, tStatuses channelStatuses,
                                                             tStatus2& status) {
    // Indexed by channel number, not by position in the measurement. If only channel 1 of two is
    // measured, the result is {0.0, mean}. channelStatuses is indexed the same way.
    std::vector<double> means(channelCount);
    runAcquisition(seconds, status, [&] {
        for (const u32 channel : measurement.getChannels()) {
            hwsLogger.setSubStepName(label + format("Channel %d", channel));
            means[channel] = _measureAverage(measurement.sampleCount, channel, channelStatuses[channel]);
        }
    });
    return means;
}

tYurnCalibrationManager::tValues tYurnCalibrationManager::getVolts(const tWaveformInfo& record) const {
    // The record supplies only the count, the samples come from sampleBuffer. So the record must
    // be the last one read into that buffer, and the count is capped at what the buffer holds.
    return {sampleBuffer.data<double>(), std::min(record.actualSamples, sampleBuffer.getCount())};
}

}

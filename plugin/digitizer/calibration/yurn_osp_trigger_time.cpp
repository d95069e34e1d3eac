// Measures the delay that onboard signal processing adds between the data and the trigger. What remains with the stored
// correction is added to it.

#include "plugin/digitizer/calibration/signal_analysis.h"
#include "plugin/digitizer/calibration/yurn_manager.h"

namespace nZVHSDC4QLR100 {
namespace {

constexpr double kRecordTime = 2e-6; // s
// The delay is the mean over this many triggers, which evens out the scatter of single records.
constexpr u32 kRecords = 20;
constexpr std::string_view kEntry = "OspAnalogTrigTime;";

// clang-format off
constexpr tAttributeSetting kThroughProcessing[]{
    {tScope::timing,  kRecordCount,             kRecords},
    {tScope::channel, kDdcEnable,               1},
    {tScope::channel, kNcoFrequency,            100000.0},
    {tScope::channel, kFrequencyTranslation,    1},
    {tScope::channel, kDdcProcessingMode,       tDataProcessingMode{1000}},
    {tScope::timing,  kDataProcessingMode,      tDataProcessingMode::real},
    {tScope::timing,  kOspFeatureFlags,         1},
    {tScope::timing,  kTriggerDetectorLocation, tTrigDectorLocation::processedData},
};
constexpr tAttributeSetting kResets[]{
    {tScope::channel, kCoupling,                kToDefault},
    {tScope::channel, kDdcEnable,               kToDefault},
    {tScope::channel, kDdcProcessingMode,       kToDefault},
    {tScope::timing,  kOspFeatureFlags,         kToDefault},
    {tScope::timing,  kTriggerDetectorLocation, kToDefault},
    {tScope::timing,  kReferenceTriggerType,    kToDefault},
    {tScope::timing,  kPretriggerSamples,       kToDefault},
    {tScope::timing,  kRecordCount,             kToDefault},
    {tScope::timing,  kIQRate,                  kToDefault},
};
// clang-format on
constexpr tAttributeSetting kFirstRecordAgain[]{{tScope::device, kFetchFirstRecord, kToDefault}};

// The noise of a dead channel crosses 0 V too, but does not reach far on both sides.
bool hasEdge(std::span<const double> volts, double voltsPerCode) {
    constexpr double kLeastCodes = 4;
    // minmax needs at least one element, so a record without samples has to be answered first.
    if (volts.empty()) return false;
    const auto [lowest, highest] = std::ranges::minmax(volts);
    // The smaller of the two excursions decides. At 1 mV per code, samples from -5 mV to 3 mV
    // reach only 3 codes on the positive side and do not count as an edge; both sides must exceed
    // 4 codes.
    return std::min(-lowest, highest) > kLeastCodes * voltsPerCode;
}

}

void tYurnCalibrationManager::calibrateOspTriggerTime(double bandwidth, double impedance, double range,
                                                      u32 firstChannel, u32 channels, tStatus2& status) {
    // A device without onboard processing has no such delay, so the step ends without an error and
    // leaves the stored entry as it is.
    if (!isReady(status) || channelAttrs.get(kOfTiming, kHasOnboardProcessing, status) == 0) return;
    if (firstChannel >= channelCount) raise(status, kNoSuchCalibrationChannel);
    runStep(kResets, status, [&] {
        logHeading("Osp Trigger Time", status);
        const auto [sampleCount, rate] =
            _configureAcquisition({channels, firstChannel, range, 0.0, bandwidth, impedance, kRecordTime, tCoupling::ac,
                                   tTriggerType::analogEdge},
                                  status);
        channelAttrs.apply(kThroughProcessing, channelNames[firstChannel], status);
        // Half of the samples lie before the trigger, which puts the expected crossing near the
        // middle of the record and leaves room for a delay of either sign. The rate is the one
        // _configureAcquisition gave back along with the sample count.
        channelAttrs.apply({{tScope::timing, kPretriggerSamples, sampleCount / 2},
                            {tScope::timing, kReferenceTriggerAnalogSource, channelNames[firstChannel]},
                            {tScope::timing, kIQRate, rate}},
                           status);
        const double delay = _measureDataVsTriggerDelay(sampleCount, kRecords, status);
        logText(status, "Osp trigger time -> %1.5e\n", delay);
        // The entry is read before it is replaced. A stored 3 ns with 1 ns still measured becomes
        // 4 ns, and a negative measurement reduces it.
        eepromMap->setFloatValue(kEntry, delay + eepromMap->getF32Value(kEntry, status), status);
    });
}

// Fetches the records of one multirecord acquisition in turn, finds the rising crossing of 0 V in
// each and gives the mean of the times.
double tYurnCalibrationManager::_measureDataVsTriggerDelay(u32 sampleCount, u32 recordCount, tStatus2& status) {
    std::vector<double> armTimes;
    runStep(kFirstRecordAgain, status, [&] {
        logText(status, "Rising-edge data vs. trigger delay for source channel 0\n");
        // The task is started once for all records. The loop only moves the fetch position, which
        // the step's reset list covers, so that later fetches are not left at the last record.
        restartTask(status);
        for (u32 index = 0; index < recordCount && status.isNotFatal(); ++index) {
            channelAttrs.setForFetch(kFetchFirstRecord, index, status);
            const tWaveformInfo record =
                acquireRecord(0, kRecordTimeout, sampleCount, sizeof(double), sampleBuffer, status);
            armTimes.push_back(findTriggerCrossing(record.relativeInitialX, record.xIncrement, getVolts(record), 0.0,
                                                   0.0, true, static_cast<i32>(index), status)
                                   .armTime);
            // The search for the crossing can succeed on noise alone, so its result counts only if
            // the record also swings far enough on both sides. The gain gives the volts per code
            // for that test.
            if (status.isNotFatal() && !hasEdge(getVolts(record), record.gain)) {
                logText(status, "** Err: No edge in data (rec=%d).\n", index);
                raise(status, kNoTriggerCrossing);
            }
        }
    });
    // After a failure the list may be incomplete or hold a time from a rejected record, so 0.0 is
    // returned instead of its mean.
    return status.isFatal() ? 0.0 : meanOfValues(armTimes);
}

}

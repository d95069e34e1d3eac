// What the manager measures for the steps of every family.

#include "framework/attributes/catalogue/digitizer_fetch.h"
#include "framework/status/catalogue/digitizer_calibration.h"
#include "framework/tasks/measurement_task.h"
#include "plugin/digitizer/calibration/calibration_manager.h"
#include "plugin/digitizer/experts/expert_interface.h"

namespace nZVHSDC4QLR100 {

iMegaPrimitive* tCalibrationManager::prepareFetch(tStatus2& status) {
    iMegaPrimitive* const primitive = getMegaPrimitive(status);
    if (primitive) scope.deviceExpert->buildFetchSettings(acquisitionSettings, status);
    if (status.isFatal()) return nullptr;
    primitive->setSettings(acquisitionSettings);
    return primitive;
}

tWaveformInfo tCalibrationManager::acquireRecord(u32 channel, double timeout, u32 sampleCount, u32 sampleBytes,
                                                 tCachedArray& buffer, tStatus2& status) {
    tWaveformInfo info;
    buffer.resize(sampleCount, sampleBytes, status);
    if (status.isFatal()) return info;
    tStatus2 own;
    channelAttrs.setForFetch(kFetchSampleCount, static_cast<i32>(sampleCount), own);
    channelAttrs.setForFetch(kFetchDataType, static_cast<tHsdReadDataType>(sampleBytes), own);
    const std::span<u8> target = buffer.getBytes();
    if (iMegaPrimitive* const primitive = prepareFetch(own))
        primitive->fetch({&channel, 1}, timeout, {&target, 1}, {&info, 1}, own);
    if (own.getCode() == kAcquisitionWarning200004 || own.getCode() == kAcquisitionWarning200005)
        raise(status, kCalibrationRecordRefused);
    status.merge(own);
    return info;
}

double tCalibrationManager::getTemperature(tStatus2& status) {
    return guarded(status, [&] { return measureTemperature(status); });
}

double tCalibrationManager::measureTemperature(tStatus2& status) {
    constexpr u32 kTimeout = 5000; // ms
    createCalibrationTask(status);
    if (!auxTask) raise(status, kNoTaskToRead);
    if (status.isFatal()) return 0.0;
    double temperature = 0.0;
    const bool wasRunning = auxTask->getState() == tTaskState::running;
    if (!wasRunning) auxTask->start(status);
    auxTask->read(1, kTimeout, {&temperature, 1}, nullptr, status);
    if (!wasRunning) auxTask->uncommit(status);
    return temperature;
}

tTriggerCrossing tCalibrationManager::findTriggerCrossing(double startTime, double samplePeriod,
                                                          std::span<const double> volts, double level,
                                                          double hysteresis, bool isRising, i32 recordIndex,
                                                          tStatus2& status) {
    if (status.isFatal() || volts.size() < 2) return {};
    const double armingLevel = isRising ? level - hysteresis : level + hysteresis;
    const auto timeOf = [&](double index) { return startTime + index * samplePeriod; };
    bool wasBelow = false, wasAbove = false, hasRisen = false, hasFallen = false;
    for (u32 i = 0; i + 1 < volts.size(); ++i) {
        const double here = volts[i], next = volts[i + 1];
        wasBelow |= here <= armingLevel;
        wasAbove |= here >= armingLevel;
        hasRisen |= wasBelow && here >= level;
        hasFallen |= wasAbove && here <= level;
        if (isRising ? !hasRisen : !hasFallen) continue;
        const u32 nearest = std::abs(next - level) > std::abs(here - level) ? i : i + 1;
        return {.crossingTime = timeOf(i + (here == next ? 0.5 : (here - level) / (here - next))),
                .nearestTime = timeOf(nearest),
                .nearestValue = volts[nearest],
                .armTime = timeOf(i)};
    }
    logText(status, "\n** Err: Trigger crossing not found in data (rec=%d, lv=%.2fV, hy=%.2fV, #=%zu).\n", recordIndex,
            level, hysteresis, volts.size());
    if (hasFallen) logText(status, "\n** Searching for rising edge; found falling edge.\n");
    if (hasRisen) logText(status, "\n** Searching for falling edge; found rising edge.\n");
    raise(status, kNoTriggerCrossing);
    return {};
}

}

// Measures the span of the trigger's time-to-digital converter, from many triggers that have no relation to the sample
// clock.

#include "framework/platform/timeout.h"
#include "framework/status/catalogue/digitizer_steps.h"
#include "plugin/digitizer/calibration/yurn_manager.h"

#include <thread>

namespace nZVHSDC4QLR100 {
namespace {

// Collects 1000 single-sample records, each triggered by a rising edge of the 10 kHz calibration
// square wave, and keeps the lowest and highest converter value among them. calibrateTDC builds
// the reset table, configures trigger, clock and inputs inside runStep, and restarts the task.
// measureTdcSpan then polls the running task and reads the value of one record after another. The
// two extremes go to the EEPROM map as TDCMin; and TDCMax;, after a check that they differ in the
// right order.
constexpr u32 kRecords = 1000;
// At one trigger every 100 µs, 1000 records take about 0.1 s, so the limit leaves a factor of
// twenty.
constexpr u32 kTimeout = 2000;                      // ms, for all of them
constexpr double kHighestRate = 1e6, kCutoff = 1e8; // Hz

// clang-format off
constexpr tAttributeSetting kOnRisingEdges[]{
    {tScope::timing, kRecordCount,                  kRecords},
    {tScope::timing, kSamplesPerChannel,            1},
    {tScope::timing, kReferenceTriggerType,         tTriggerType::analogEdge},
    {tScope::timing, kReferenceTriggerAnalogSource, u"0"},
    {tScope::timing, kReferenceTriggerAnalogSlope,  tSlope::rising},
    {tScope::device, kCalSignalWaveform,            tHsdCalSignalWaveform::squareWave},
    {tScope::device, kTestToneFrequency,            10000.0},
    {tScope::device, kTestToneDutyCycle,            50.0},
};
// clang-format on

}

void tYurnCalibrationManager::calibrateTDC(double range, tStatus2& status) {
    if (!isReady(status)) return;
    // Read before the step changes the clock, because the reset table puts the sample clock back
    // to this rate. It also caps the rate used for the measurement.
    const double maximumRate = channelAttrs.get(kOfTiming, kOnboardTimebaseRate, status);
    // clang-format off
    const tAttributeSetting resets[]{
        {tScope::device, kCalSignalWaveform,    tHsdCalSignalWaveform::ground},
        {tScope::timing, kSampleClockRate,      maximumRate},
        {tScope::timing, kReferenceTableValue,  kToDefault},
        {tScope::timing, kReferenceAuxValue,    kToDefault},
        {tScope::timing, kReferenceClockSource, kToDefault},
        {tScope::timing, kReferenceClockRate,   kToDefault},
        {tScope::timing, kRecordCount,          kToDefault},
        {tScope::device, kFetchFirstRecord,     kToDefault},
    };
    // clang-format on
    runStep(resets, status, [&] {
        const tCalConstants& constants = *calConstants;
        logHeading("TDC", status);
        channelAttrs.apply(kOnRisingEdges, status);
        channelAttrs.apply({{tScope::timing, kSampleClockRate, std::min(maximumRate, kHighestRate)},
                            {tScope::timing, kReferenceTriggerAnalogLevel, 0.35 * range},
                            {tScope::timing, kReferenceTableValue, constants.tdcScale},
                            {tScope::timing, kReferenceAuxValue, maximumRate + constants.tdcScale},
                            {tScope::timing, kReferenceClockSource, kInternalOscillator},
                            {tScope::timing, kReferenceClockRate, kInternalOscillatorRate}},
                           status);
        // For a range of 2 V the input spans -2.2 V to 2.2 V if tdcC is zero, otherwise -0.2 V to
        // 2.2 V. Either way the trigger level of 0.7 V lies inside.
        const double minimum = (constants.tdcC == 0.0 ? -1.1 : -0.1) * range;
        for (u32 channel = 0; channel < channelCount; ++channel)
            configureInput(channel, {minimum, 1.1 * range, kCutoff, constants.tdcB}, status);

        restartTask(status);
        const auto [lowest, highest] = measureTdcSpan(status);
        logText(status, "TDC range-> min= %d max= %d \n", lowest, highest);
        // Equal values fail too. So does a measurement that ended before its first record, which
        // returns 0xFFFFFFFF as lowest and 0 as highest.
        if (highest <= lowest) {
            logText(status, "** Err: Max TDC less than or equal to min TDC.\n");
            raise(status, kTdcHasNoSpan);
        }
        eepromMap->setUnsignedValue("TDCMin;", lowest, status);
        eepromMap->setUnsignedValue("TDCMax;", highest, status);
    });
}

// The lowest and the highest value of the running task's records. A record comes every 100 µs, so it does not sleep.
std::pair<u32, u32> tYurnCalibrationManager::measureTdcSpan(tStatus2& status) {
    iMegaPrimitive* const primitive = getMegaPrimitive(status);
    const tTimeout timeout(kTimeout, tTimerTimeUnit::milliseconds, status);
    // The extremes start at the opposite ends, so the first value read replaces both.
    u32 acquired = 0, lowest = 0xFFFFFFFF, highest = 0;
    for (u32 record = 0; record < kRecords && status.isNotFatal(); ++record) {
        // Polls only when the wanted record has not been counted yet. If the poll for record 0
        // reports 500, records 1 to 499 are read without another poll.
        while (acquired <= record && status.isNotFatal()) {
            // Expiry is sampled before the poll, so one more count is taken after the deadline and
            // records that arrived during a long pause still count. The one timeout spans the
            // whole loop and does not start again for each record.
            const bool isLastPoll = timeout.isExpired(status);
            std::this_thread::yield();
            primitive->getRecordsDone(acquired, status);
            if (acquired > record || !isLastPoll) continue;
            logText(status, "** Err: TDC calibration timed out.\n");
            raise(status, kTdcRecordsTimedOut);
        }
        u32 value = 0;
        // Selects the record whose info is read next, so it has to precede prepareFetch and
        // getRecordInfo.
        channelAttrs.setForFetch(kFetchFirstRecord, record, status);
        if (prepareFetch(status)) primitive->getRecordInfo(value, status);
        lowest = std::min(lowest, value);
        highest = std::max(highest, value);
    }
    return {lowest, highest};
}

}

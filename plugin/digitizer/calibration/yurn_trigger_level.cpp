// Calibrates the two DACs of the analog trigger for every source and slope: the code for 0 V, and the codes that span
// the source's range.

#include "framework/platform/timeout.h"
#include "framework/status/catalogue/digitizer_steps.h"
#include "plugin/digitizer/builders/conversions.h"
#include "plugin/digitizer/calibration/successive_approximation.h"
#include "plugin/digitizer/calibration/yurn_manager.h"

namespace nZVHSDC4QLR100 {
namespace {

// Finds trigger DAC codes by successive approximation against a constant calibration signal.
// calibrateTriggerLevel goes through both slopes, both thresholds and all sources, where the index
// after the last channel means the external trigger. For each combination calibrateThreshold
// searches three codes, one with the input grounded and two at dc levels, derives the DAC range
// from them, checks the limits and stores the results. _searchTriggerLevelDac runs one search, in
// which each trial moves the threshold and hasTriggered reports whether it crossed the signal.
constexpr u32 kPoints = 3;
constexpr double kExternalTriggerRange = 10.0;                       // V
// kCutoff is what the inputs are configured with during a search. The other two only select which
// ActualRange; entry is read.
constexpr double kCutoff = 10.0, kFiltered = 2e7, kUnfiltered = 5e7; // Hz
constexpr double kDacSettlingTime = 0.005;                           // s
constexpr u32 kTriggerTimeout = 5;                                   // ms

constexpr tAttributeSetting kResets[]{{tScope::device, kCalSignalGain, kToDefault}};
// clang-format off
constexpr tAttributeSetting kSearchResets[]{
    {tScope::timing, kHighThresholdDacCode, kToDefault},
    {tScope::timing, kLowThresholdDacCode,  kToDefault},
    {tScope::timing, kEdgeTriggerCondition, kToDefault},
};
// clang-format on

}

void tYurnCalibrationManager::calibrateTriggerLevel(tValues channelLevels, tValues triggerLevels,
                                                    tStatuses sourceStatuses, tStatus2& status) {
    // Both lists need three entries: index 0 goes with the grounded input, 1 and 2 with the dc
    // levels between which the range is measured.
    requireEntries(std::min(channelLevels.size(), triggerLevels.size()), kPoints, status);
    // One status for each channel and a last one for the external trigger, so two channels need
    // three.
    requireEntries(sourceStatuses.size(), channelCount + 1, status);
    runStep(kResets, status, [&] {
        logHeading("Trigger Level", status);
        // With two channels this makes 2 x 2 x 3 = 12 calls with three searches each, 36 searches
        // in all. Errors of a source go to its own status.
        for (const tSlope slope : {tSlope::rising, tSlope::falling})
            for (const auto threshold : {tEdgeTriggerCondition::highThreshold, tEdgeTriggerCondition::lowThreshold})
                for (u32 source = 0; source <= channelCount; ++source)
                    calibrateThreshold(source, slope, threshold, source < channelCount ? channelLevels : triggerLevels,
                                       sourceStatuses[source]);
    });
}

void tYurnCalibrationManager::calibrateThreshold(u32 source, tSlope slope, tEdgeTriggerCondition threshold,
                                                 tValues levels, tStatus2& status) {
    using namespace nZVHSDR4QLR100;
    const tCalConstants& constants = *calConstants;
    std::array<u32, kPoints> codes;
    std::array<double, kPoints> volts;
    for (u32 point = 0; point < kPoints; ++point) {
        const auto waveform = point == 0 ? tHsdCalSignalWaveform::ground : tHsdCalSignalWaveform::dc;
        codes[point] = _searchTriggerLevelDac({channelNames[source], slope, threshold, waveform, levels[point],
                                               constants.trigDacBits, constants.trigTimeout, constants.trigReserved},
                                              status);
        // The gain is read back, so the range is computed from the level in effect and not from
        // the one requested. This works after the search because kSearchResets leaves the gain
        // alone; only kResets of the outer step puts it back.
        volts[point] = channelAttrs.get(kOfDevice, kCalSignalGain, status);
    }

    double fullScale = kExternalTriggerRange;
    // A channel is scaled by its stored actual range, so the ActualRange; entry for its bandwidth
    // and span must be present before this step. The external trigger has a fixed 10 V.
    if (source < channelCount) {
        const tPlace place = ofChannel(source);
        const double bandwidth = channelAttrs.get(place, kFilterEnable, status) ? kFiltered : kUnfiltered;
        const double range = channelAttrs.get(place, kMaximum, status) - channelAttrs.get(place, kMinimum, status);
        fullScale = eepromMap->getF32Value(
            tInputPath{bandwidth, source, highImpedance, range}.getEntryName("ActualRange;", status), status);
    }
    // Unsigned, so that a DAC of the other polarity fails the limit.
    const u32 difference = constants.trigFlag ? codes[1] - codes[2] : codes[2] - codes[1];
    // Scales the code difference to the full range: 1600 codes between -2 V and 2 V with a full
    // scale of 5 V give 2000. Equal voltages give 0 instead of a division by zero. For the wrong
    // polarity, codes 3000 and 1000 with trigFlag zero wrap to 4294965296.
    const double dacRange = volts[2] != volts[1] ? difference * fullScale / (volts[2] - volts[1]) : 0.0;
    logText(status, "TrigLevel Source %d Slope %1s Thresh %2s-> Mid= %4d   %0.1fV: %4d %0.1fV: %4d Range= %4d\n",
            source, slope == tSlope::rising ? "+" : "-",
            threshold == tEdgeTriggerCondition::highThreshold ? "hi" : "lo", codes[0], volts[1], codes[1], volts[2],
            codes[2], nZVHSDE4QLR100::truncateTo<i32>(dacRange));
    // Both limits are inclusive; trigMidA is the upper one and trigMidB the lower.
    if (codes[0] > constants.trigMidA || codes[0] < constants.trigMidB) {
        logText(status, "** Err: Trigger midpoint outside limits.\n");
        raise(status, kTriggerMidOutOfLimits, tReport().onChannel(channelNames[source]));
    }
    // Written as a negated "inside" test, so that NaN fails as well.
    if (!(dacRange >= constants.trigLimitA && dacRange <= constants.trigLimitB)) {
        logText(status, "** Err: Trigger range outside limits.\n");
        raise(status, kTriggerRangeOutOfLimits, tReport().onChannel(channelNames[source]));
    }

    const auto getEntryName = [&](u32 dac) {
        return "Trig;" + channelKeyPart(source, status, source == channelCount) + dacKeyPart(dac, status) +
               edgeKeyPart(static_cast<i32>(slope), status) + thresholdKeyPart(static_cast<i32>(threshold), status);
    };
    // Each combination of source, slope and threshold has two entries: 0 holds the midpoint code,
    // 1 the range in codes as a float.
    eepromMap->setUnsignedValue(getEntryName(0), codes[0], status);
    eepromMap->setFloatValue(getEntryName(1), dacRange, status);
}

// The signal is constant, so it is the threshold that moves: from the end of its range to the trial code, while the
// task waits for its trigger.
u32 tYurnCalibrationManager::_searchTriggerLevelDac(const tTriggerSearch& search, tStatus2& status) {
    u32 found = 0;
    runStep(kSearchResets, status, [&] {
        setMaximumSampleRate(status);
        channelAttrs.apply({{tScope::timing, kSamplesPerChannel, 1},
                            {tScope::timing, kReferenceTriggerType, tTriggerType::analogEdge},
                            {tScope::timing, kEdgeTriggerCondition, search.threshold},
                            {tScope::timing, kReferenceTriggerAnalogSource, search.source},
                            {tScope::timing, kReferenceTriggerAnalogSlope, search.slope},
                            {tScope::timing, kReferenceTriggerAnalogLevel, 0.0},
                            {tScope::timing, kReferenceTriggerAnalogHysteresis, 0.0},
                            {tScope::device, kCalSignalWaveform, search.waveform},
                            {tScope::device, kCalSignalGain, search.level}},
                           status);
        // All channels get the same limits, centred on the offset: offset 0 and range 10 give -5 V
        // to 5 V.
        for (u32 channel = 0; channel < channelCount; ++channel)
            configureInput(channel,
                           {search.offset - search.range / 2, search.offset + search.range / 2, kCutoff, highImpedance},
                           status);

        const auto dac =
            search.threshold == tEdgeTriggerCondition::highThreshold ? kHighThresholdDacCode : kLowThresholdDacCode;
        // Codes are u32, so more than 32 bits could not be represented.
        const u32 bits = std::min(search.bits, 32u);
        // With trigFlag zero a rising slope starts at the top and a falling one at 0. A nonzero
        // trigFlag swaps the two.
        const bool startsAtTop = (calConstants->trigFlag == 0) == (search.slope != tSlope::falling);
        // Shifted in 64 bits because shifting a 32-bit value by 32 is undefined. 12 bits give
        // 4095, 32 bits give 0xFFFFFFFF.
        const u32 startCode = startsAtTop ? static_cast<u32>((u64{1} << bits) - 1) : 0;
        bool triggered = false;
        const auto measure = [&](u32 code, u32) {
            // Every trial starts from the same end. Left at the previous trial's code, the
            // threshold might not pass the signal on its way to the new one, and the answer would
            // depend on the order of trials.
            channelAttrs.set(kOfTiming, dac, startCode, status);
            runAcquisition(kDacSettlingTime, status, [&] {
                // Moved inside the acquisition, since the move itself has to cause the trigger.
                channelAttrs.set(kOfTiming, dac, code, status);
                triggered = hasTriggered(status);
            });
            return tTrial{code};
        };
        // The bit stays when the trial lies below the code of the level.
        const auto keepsBit = [&](double) { return triggered == startsAtTop; };
        // From the top, a trigger means that the threshold came down past the level, so the trial
        // lies below it; from 0, no trigger means the same. With 3 bits, a start at 7 and a level
        // between codes 5 and 6, trial 4 triggers and stays, 6 does not and is dropped, 5
        // triggers, and the result is 5.
        found = approximateSuccessively(bits, measure, keepsBit, status).code;
    });
    return found;
}

// No trigger within the timeout is an ordinary answer for the search, so it returns false and
// raises nothing, unlike the wait in measureTdcSpan.
bool tYurnCalibrationManager::hasTriggered(tStatus2& status) {
    iMegaPrimitive* const primitive = getMegaPrimitive(status);
    if (!primitive) return false;
    const tTimeout timeout(kTriggerTimeout, tTimerTimeUnit::milliseconds, status);
    u32 records = 0;
    for (bool isLastPoll = false; records == 0 && !isLastPoll;) {
        // Sampled before the poll, so there is at least one poll and the last one comes after
        // expiry.
        isLastPoll = timeout.isExpired(status);
        primitive->getRecordsDone(records, status);
    }
    return records != 0;
}

}

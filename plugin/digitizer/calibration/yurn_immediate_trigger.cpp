// Measures by how many samples an immediate trigger comes late.

#include "framework/status/catalogue/digitizer_steps.h"
#include "plugin/digitizer/calibration/yurn_manager.h"
#include "plugin/support/format_text.h"
#include "plugin/support/rounding.h"

namespace nZVHSDC4QLR100 {
namespace {

constexpr u32 kSampleCount = 1000, kPretriggerCount = 500;

// clang-format off
constexpr tAttributeSetting kResets[]{
    {tScope::timing, kSamplesPerChannel, kToDefault},
    {tScope::timing, kPretriggerSamples, kToDefault},
    {tScope::device, kFetchRelativeTo,   kToDefault},
    {tScope::timing, kSyncEdgeReference, kToDefault},
    {tScope::timing, kSyncEdgeB,         kToDefault},
};
// clang-format on

}

void tYurnCalibrationManager::calibrateImmediateTriggerTime(tImmediateMode mode, tStatus2& status) {
    const bool isJClk = mode != tImmediateMode::immediate;
    runStep(kResets, status, [&] {
        hwsLogger.setStepName("_calibrateImmediateTriggerTimeBad");
        logHeading(isJClk ? "Immediate JClk Trigger Time" : "Immediate Trigger Time", status);
        const double rate = configureImmediateRecord(kSampleCount, status);
        channelAttrs.set(kOfTiming, kPretriggerSamples, kPretriggerCount, status);
        channelAttrs.set(kOfDevice, kFetchRelativeTo, tReadRelativeTo::firstSample, status);
        tWaveformInfo record;
        runAcquisition(0.0, status, [&] {
            record = acquireRecord(0, kLongRecordTimeout, kSampleCount, sizeof(double), sampleBuffer, status);
        });
        if (status.isFatal()) return;

        const double delay = -record.relativeInitialX - (kPretriggerCount - 1) / rate;
        if (!(delay >= 0 && delay <= kSampleCount / rate)) raise(status, kImmediateTriggerMisplaced);
        const u32 samples = roundToU32(rate * delay);
        logText(status, "%1.5e\n", static_cast<double>(samples));
        eepromMap->setUnsignedValue(isJClk ? "ImmediateJClkTrigTimeInSamples;" : "ImmediateTrigTimeInSamples;", samples,
                                    status);

        hwsLogger.setSubStepName(format("Imm %d, Act %d, Theo %d", static_cast<u32>(mode), samples, 0));
        hwsLogger.captureSettings(channelAttrs, channelNames[0], tCalLogger::kTrigger, status);
        hwsLogger.logScaledValue(tCalLogger::tKind::eightBytes,
                                 {sampleBuffer.data(), record.actualSamples, record.xIncrement}, record.gain,
                                 record.offset, status);
        hwsLogger.endStep();
    });
}

}

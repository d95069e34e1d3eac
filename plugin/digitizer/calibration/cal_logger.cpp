#include "plugin/digitizer/calibration/cal_logger.h"

#include "plugin/digitizer/graph/attribute_ids.h"
#include "plugin/module/driver_settings.h"

#include <cstdarg>

namespace nZVHSDC4QLR100 {
namespace {

[[gnu::format(printf, 1, 2)]] std::string formatGroup(const char* pattern, ...) {
    char text[1024];
    va_list values;
    va_start(values, pattern);
    std::vsnprintf(text, sizeof text, pattern, values);
    va_end(values);
    return text;
}

u64 getAddress(const tCalLogger::tRecord& record) { return reinterpret_cast<std::uintptr_t>(record.samples); }

}

void tCalLogger::setStepName(std::string name) {
    stepSelected |= options.selectAllSteps || std::ranges::count(options.stepFilter, name) != 0;
    stepName = std::move(name);
}

void tCalLogger::endSubStep() {
    subStepName.reset();
    settingsText.reset();
}

void tCalLogger::endStep() {
    endSubStep();
    stepName.reset();
    stepSelected = false;
}

void tCalLogger::captureSettings(const tAttrHandler& attributes, std::u16string_view channel, u32 groups,
                                 tStatus2& status) {
    const tPlace ofChannel{tScope::channel, channel};
    std::string text;
    if (groups & kVertical) {
        const double maximum = attributes.get(ofChannel, kMaximum, status);
        const double minimum = attributes.get(ofChannel, kMinimum, status);
        const double impedance = attributes.get(ofChannel, kInputImpedance, status);
        const tCoupling coupling = attributes.get(ofChannel, kCoupling, status);
        const double bandwidth = attributes.get(ofChannel, kFilterCutoff, status);
        const double rate = attributes.get(kOfTiming, kSampleClockRate, status);
        text += formatGroup("AiMin = %f\nAiMax = %f\nImpedence = %f\nCoupling = %d\nBandwidth = %f\nSample Rate = %f\n",
                            minimum, maximum, impedance, static_cast<i32>(coupling), bandwidth, rate);
    }
    if (groups & kVaricap) {
        const double level = attributes.get(kOfDevice, kCalSignalGain, status);
        const u32 code = attributes.get(ofChannel, kTrimCap1Code, status);
        text += formatGroup("\nCoerced Voltage = %f\nVaricap Dac = %d\n", level, code);
    }
    if (groups & kTrigger) {
        const tTriggerType type = attributes.get(kOfTiming, kReferenceTriggerType, status);
        const u32 pretrigger = attributes.get(kOfTiming, kPretriggerSamples, status);
        const double delay = attributes.get(kOfTiming, kReferenceTriggerDelay, status);
        text += formatGroup("\nTrigger Type = %d\nPre Trigger Samples = %d\nRef Trigger Delay = %f\n",
                            static_cast<i32>(type), pretrigger, delay);
    }
    settingsText = std::move(text);
}

// A service that is missing is looked for again by the next report.
bool tCalLogger::connect(const tStatus2& status) {
    if (status.isFatal() && !options.logAfterError) return false;
    if (logEntry) return true;
    tStatus2 absent;
    const auto file = findCalibrationLoggerFile(absent);
    if (!file) return false;
    service.emplace(toUtf8(*file), absent);
    auto* const plain = service->find<tLogEntry>("cal_Log", absent);
    auto* const scaled = service->find<tScaledLogEntry>("cal_ScaledLog", absent);
    service->find<void()>("cal_noteLog", absent);
    if (absent.isFatal()) return false;
    logEntry = plain;
    scaledLogEntry = scaled;
    return true;
}

void tCalLogger::logNote(const std::string& text, const std::string& detail, const tRecord& record,
                         const tStatus2& status) {
    constexpr u32 kNote = 4;
    if (connect(status) && isStepReady())
        logEntry(kNote, text.c_str(), stepName->c_str(), detail.c_str(), getAddress(record), record.count,
                 record.interval, settingsText->c_str());
}

void tCalLogger::logValue(tKind kind, const tRecord& record, const tStatus2& status) {
    if (isValueReady() && connect(status))
        logEntry(static_cast<u32>(kind), sourceText->c_str(), stepName->c_str(), subStepName->c_str(),
                 getAddress(record), record.count, record.interval, settingsText->c_str());
}

void tCalLogger::logScaledValue(tKind kind, const tRecord& record, double gain, double offset, const tStatus2& status) {
    if (status.isNotFatal() && connect(status) && isValueReady())
        scaledLogEntry(static_cast<u32>(kind), sourceText->c_str(), stepName->c_str(), subStepName->c_str(),
                       getAddress(record), record.count, record.interval, settingsText->c_str(), gain, offset);
}

}

#pragma once
// Reports the records of a calibration to a logging service: a module that the setting "CalibrationLogger" names.
// Without one nothing is reported, and that is no error.

#include "framework/platform/module_loader.h"
#include "plugin/digitizer/calibration/attribute_handler.h"

#include <optional>

namespace nZVHSDC4QLR100 {

// The service's "cal_Log" and "cal_ScaledLog". It also has to have a "cal_noteLog", which is never called.
using tLogEntry = void(u32 kind, const char* source, const char* step, const char* subStep, u64 samples, u32 count,
                       double interval, const char* settings);
using tScaledLogEntry = void(u32 kind, const char* source, const char* step, const char* subStep, u64 samples,
                             u32 count, double interval, const char* settings, double gain, double offset);

class tCalLogger {
  public:
    struct tOptions {
        bool enabled = true;
        bool selectAllSteps = false;
        bool logAfterError = false;
        std::vector<std::string> stepFilter = {}; // the steps that are selected
    };
    enum tGroup : u32 { kVertical = 1, kTrigger = 2, kVaricap = 4, kAllGroups = 7 };
    enum class tKind : u32 { oneByte = 1, twoBytes = 2, fourBytes = 3, eightBytes = 4 };
    struct tRecord {
        const void* samples;
        u32 count;
        double interval; // s
    };

    void setSourceText(std::string text) { sourceText = std::move(text); }
    void setStepName(std::string name);
    void setSubStepName(std::string name) { subStepName = std::move(name); }
    // The next report needs a new sub-step and new settings; after `endStep` a new step as well.
    void endSubStep();
    void endStep();

    void captureSettings(const tAttrHandler& attributes, std::u16string_view channel, u32 groups, tStatus2& status);

    // A report needs a selected step and captured settings. The report of a value also needs a source and a sub-step.
    void logNote(const std::string& text, const std::string& detail, const tRecord& record, const tStatus2& status);
    void logValue(tKind kind, const tRecord& record, const tStatus2& status);
    // Logs nothing after an error.
    void logScaledValue(tKind kind, const tRecord& record, double gain, double offset, const tStatus2& status);

    tOptions options;

  private:
    bool connect(const tStatus2& status);
    bool isStepReady() const { return options.enabled && stepSelected && stepName && settingsText; }
    bool isValueReady() const { return isStepReady() && sourceText && subStepName; }

    std::optional<tModule> service;
    tLogEntry* logEntry = nullptr; // both entries are set, or neither
    tScaledLogEntry* scaledLogEntry = nullptr;
    bool stepSelected = false;
    std::optional<std::string> sourceText, stepName, subStepName, settingsText;
};

}

// The manager's text log.

#include "framework/status/guard.h"
#include "plugin/digitizer/calibration/calibration_manager.h"

#include <cstdio>

namespace nZVHSDC4QLR100 {
namespace {

constexpr std::string_view kBannerLine = "\n-------------------------------------------------------------\n";
constexpr std::string_view kHeadingLine = "\n=============================================================\n";

// Ends a list of arguments, also when an allocation fails.
struct tArgumentsEnd {
    ~tArgumentsEnd() { va_end(values); }
    va_list& values;
};

}

void tCalibrationManager::setTextLogEnabled(bool isEnabled, tStatus2& status) {
    if (status.isNotFatal()) textLogEnabled = isEnabled;
}

u32 tCalibrationManager::appendLine(const char* pattern, va_list values) {
    char line[2048];
    const auto length = static_cast<u32>(std::vsnprintf(line, sizeof line, pattern, values));
    if (length > sizeof line) return 0;
    textLog += line;
    return length;
}

u32 tCalibrationManager::logText(const tStatus2& status, const char* pattern, ...) {
    if (!isLogging(status)) return 0;
    va_list values;
    va_start(values, pattern);
    const tArgumentsEnd end{values};
    return appendLine(pattern, values);
}

u32 tCalibrationManager::logBanner(const tStatus2& status, const char* pattern, ...) {
    if (!isLogging(status)) return 0;
    va_list values;
    va_start(values, pattern);
    const tArgumentsEnd end{values};
    textLog += kBannerLine;
    const u32 length = appendLine(pattern, values);
    textLog.append(kBannerLine) += '\n';
    return length;
}

void tCalibrationManager::logHeading(std::string_view title, const tStatus2& status) {
    if (isLogging(status)) textLog.append(kHeadingLine).append(10, ' ').append(title).append(kHeadingLine) += '\n';
}

void tCalibrationManager::logEepromMap(tStatus2& status) {
    if (!eepromMap || !textLogEnabled) return;
    guarded(status, [&] {
        const std::string entries = eepromMap->dump(status);
        logHeading("EEPROM map after calibration", status);
        textLog += entries;
    });
}

void tCalibrationManager::logStatus(const tStatus2& shown) {
    if (shown.getCode() == 0)
        logText(shown, "Success!\n");
    else
        logText({}, "%s code %+d from line %u in %s.\n", shown.isFatal() ? "Error" : "Warning", shown.getCode(),
                shown.getLine(), std::string(shown.getSourceFile()).c_str());
}

}

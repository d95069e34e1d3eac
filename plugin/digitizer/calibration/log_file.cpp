#include "plugin/digitizer/calibration/log_file.h"

#include "framework/devices/serial_number.h"
#include "framework/platform/clock.h"
#include "framework/values/utf.h"
#include "plugin/support/format_text.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>

namespace nZVHSDC4QLR100 {
namespace {

const char* getTemporaryFolder() {
    for (const char* variable : {"TEMP", "TMP", "TMPDIR"})
        if (const char* const folder = std::getenv(variable); folder && *folder) return folder;
    return P_tmpdir;
}

}

bool isCalibrationLogWanted() {
    const char* const value = std::getenv("zvhsdc_LOG_CALIBRATION");
    return value && std::strtol(value, nullptr, 10) != 0;
}

void appendToLogFile(const tDriverProxy& device, std::u16string_view deviceName, const std::string& text) {
    const std::time_t now = getClock().getTime().seconds;
    std::tm time;
    if (!localtime_r(&now, &time)) return;
    tStatus2 unknown;
    const u32 serialNumber = getSerialNumber(device.getHostName(), device.getDeviceGUID(), unknown);
    std::string name = toUtf8(deviceName);
    std::ranges::replace_if(
        name, [](char character) { return character == '/' || character == '\\'; }, '_');

    const std::string path = std::string(getTemporaryFolder()) + "/zvhsdc_" + name +
                             format("_%08X_%.2d-%.2d-%.2d_%.2d_%.2d_%.2d.txt", serialNumber, time.tm_year + 1900,
                                    time.tm_mon + 1, time.tm_mday, time.tm_hour, time.tm_min, time.tm_sec);
    if (std::FILE* const file = std::fopen(path.c_str(), "a")) {
        std::fputs(text.c_str(), file);
        std::fclose(file);
    }
}

}

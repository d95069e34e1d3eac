#include "plugin/module/driver_settings.h"

#include "framework/platform/settings_store.h"
#include "framework/status/report.h"

namespace {

constexpr std::u16string_view kKey = uR"(SOFTWARE\Wow6432Node\Vantrell\ZV-Tellux\CurrentVersion)";

std::u16string getText(std::u16string_view name, tStatus2& status) {
    const auto text = findTextSetting(kKey, name, status);
    if (text && !text->empty()) return *text;
    raise(status, kCannotOpen, aboutName(name));
    return {};
}

}

std::u16string getDriverInstallPath(tStatus2& status) { return getText(u"Path", status); }
std::u16string getDefaultCalibrationPassword(tStatus2& status) { return getText(u"CalibrationPassword", status); }
std::u16string getMakerTag(tStatus2& status) { return getText(u"MakerTag", status); }
std::u16string getShortMakerTag(tStatus2& status) { return getText(u"ShortMakerTag", status); }
std::u16string getDefaultFactoryPassword(tStatus2& status) { return getText(u"FactoryPassword", status); }

std::optional<std::u16string> findCalibrationLoggerFile(tStatus2& status) {
    return findTextSetting(kKey, u"CalibrationLogger", status);
}

u16 getVendorID(tStatus2& status) {
    constexpr std::u16string_view name = u"VendorID";
    const auto number = findNumberSetting(kKey, name, status);
    if (number && *number <= 0xFFFF) return static_cast<u16>(*number);
    raise(status, number ? kDoesNotFit : kCannotOpen, aboutName(name));
    return 0;
}

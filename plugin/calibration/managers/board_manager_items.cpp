// What a board stores beside its constants: dates, temperatures, password and information text. And the restore.

#include "framework/status/catalogue/calibration.h"
#include "plugin/calibration/managers/board_manager.h"
#include "plugin/hardware/eeprom/brackets.h"
#include "plugin/hardware/eeprom/calibration_values.h"
#include "plugin/module/cal_blob_updater.h"
#include "plugin/module/child_devices/disabler.h"

namespace nZVQLR100 {

using nZVCAL100::kOfExternalCalibration, nZVCAL100::kOfSelfCalibration;

template <class Work> void tDCalCalibrationManager::withItems(tStatus2& status, Work work) {
    if (!getCalibration(status)) return;
    const auto open = openStorage(items, status);
    guarded(status, work);
}

// The hold of a session lasts beyond the write. One that a calibration failed to end is ended with the write's own.
template <class Write> void tDCalCalibrationManager::writeGuarded(tStatus2& status, Write write) {
    if (state == tState::idle) isHeld = false;
    const auto hold = holdDevice(*device, status, !isHeld);
    tChildDeviceDisabler disabler(*device);
    const auto children = disableChildren(disabler, status);
    const auto access = accessEEPROM(*device, status);
    const auto writing = accessStorage(items, tAccess::writing, status);
    write();
}

void tDCalCalibrationManager::selectArea(u32 area, tStatus2& status) {
    if (area != kOfSelfCalibration && area != kOfExternalCalibration) return raise(status, kOutOfRange);
    items.setCalibrationArea(area == kOfSelfCalibration ? kSelfCalibration : kExternalCalibration, status);
}

tFixedTime tDCalCalibrationManager::getLastCalibrationDate(u32 area, tStatus2& status) {
    u64 seconds = 0;
    withItems(status, [&] {
        selectArea(area, status);
        seconds = readCalibrationDate(items, status);
        if (seconds == 0)
            raise(status, area == kOfSelfCalibration ? kNoSelfCalibrationDate : kNoExternalCalibrationDate);
    });
    return {static_cast<i64>(seconds), 0};
}

double tDCalCalibrationManager::getLastCalibrationTemperature(u32 area, tStatus2& status) {
    if (const auto* calibration = getCalibration(status); calibration && !calibration->hasTemperature)
        raise(status, kNoTemperature);
    double degrees = 0.0;
    withItems(status, [&] {
        selectArea(area, status);
        degrees = readCalibrationItemF32(items, kCalibrationTemperature, status);
        if (degrees == 0.0)
            raise(status,
                  area == kOfSelfCalibration ? kNoSelfCalibrationTemperature : kNoExternalCalibrationTemperature);
    });
    return degrees;
}

void tDCalCalibrationManager::checkPassword(std::u16string_view password, tStatus2& status) {
    withItems(status, [&] {
        selectArea(kOfExternalCalibration, status);
        const auto matches = [&](u32 item) {
            return password == items.readStringItemAlternate(item, kLongestText, status);
        };
        if (!matches(kCalibrationPassword) && (!matches(kVendorText) || password.empty()))
            raise(status, kWrongPassword);
    });
}

void tDCalCalibrationManager::changePassword(std::u16string_view oldPassword, std::u16string_view newPassword,
                                             tStatus2& status) {
    if (newPassword.size() >= kLongestText) raise(status, kPasswordTooLong);
    checkPassword(oldPassword, status);
    withItems(status, [&] {
        selectArea(kOfExternalCalibration, status);
        writeGuarded(status, [&] { items.writeStringItem(kCalibrationPassword, newPassword, status); });
    });
}

std::u16string tDCalCalibrationManager::getInformationText(tStatus2& status) {
    std::u16string text;
    withItems(status, [&] { text = items.readStringItemAlternate(kInformationText, kLongestText, status); });
    return text;
}

void tDCalCalibrationManager::setInformationText(std::u16string_view text, tStatus2& status) {
    withItems(status, [&] { writeGuarded(status, [&] { items.writeStringItem(kInformationText, text, status); }); });
    if (text.size() > kLongestText && status.getCode() == 0) raise(status, kInformationTextCutOff);
}

void tDCalCalibrationManager::restoreCalibration(tStatus2& status) {
    withItems(status, [&] {
        writeGuarded(status, [&] { items.copyExternalToSelfArea(status); });
        runCalBlobUpdater(device->getDeviceGUID(), device->getHostName(), items, *board, status);
    });
}

}

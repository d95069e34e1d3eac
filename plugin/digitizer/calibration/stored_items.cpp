// What the manager keeps in the EEPROM beside the constants: checksums, dates, temperatures, password and user text.

#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/digitizer_calibration.h"
#include "framework/status/catalogue/digitizer_eeprom.h"
#include "framework/tasks/measurement_task.h"
#include "plugin/digitizer/calibration/calibration_manager.h"
#include "plugin/digitizer/eeprom/gavrik_map.h"
#include "plugin/digitizer/experts/expert_interface.h"
#include "plugin/module/driver_settings.h"
#include "plugin/support/text_conversion.h"
#include "plugin/support/timestamp_epoch.h"

namespace nZVHSDC4QLR100 {
namespace {

using namespace nZVHSDR4QLR100;

constexpr std::string_view kPasswordEntry = "Password;CalType=Ext;", kUserTextEntry = "UserMiscInfo;";

tCalType toCalType(u32 area, tStatus2& status) {
    if (area == nZVCAL100::kOfSelfCalibration) return tCalType::self;
    if (area != nZVCAL100::kOfExternalCalibration) raise(status, kUnknownCalibrationArea);
    return tCalType::external;
}

// Into an entry of wide or of narrow text.
void setText(iEepromMap& map, std::string_view entry, std::u16string_view text, tStatus2& status) {
    if (status.isFatal()) return;
    tStatus2 asWide;
    map.setWideTextValue(entry, text, asWide);
    if (asWide.getCode() != kWrongEepromEntryType) return status.merge(asWide);
    map.setTextValue(entry, convertToNarrow(text, status), status);
}

// A commit computes all checksums anew, which would make damaged constants valid.
void commitText(iEepromMap& map, std::string_view entry, std::u16string_view text, tStatus2& status) {
    using namespace nChecksum;
    for (const std::string_view checksum : {kExtCal1, kExtCal2})
        if (!map.isChecksumValid(checksum, status)) raise(status, kExtCalChecksumInvalid);
    for (const std::string_view checksum : {kSelfCal1, kSelfCal2})
        if (!map.isChecksumValid(checksum, status)) raise(status, kSelfCalChecksumInvalid);
    setText(map, entry, text, status);
    map.commit(status);
}

}

tCalibrationManager::tFactoryChecksums tCalibrationManager::getFactoryChecksums() const {
    return {{nChecksum::kFactory1, nChecksum::kFactory2}, nChecksum::kFactory1};
}

void tCalibrationManager::acceptChecksums(std::initializer_list<std::string_view> names, tStatus2& status) {
    for (const std::string_view name : names) {
        // A commit writes only when an entry has changed, and then computes all checksums anew.
        if (!eepromMap->isChecksumValid(name, status))
            eepromMap->setUnsignedValue(name, ~eepromMap->getU64Value(name, status), status);
        eepromMap->acceptChecksum(name, status);
    }
}

void tCalibrationManager::resetEepromToNominal(tStatus2& status) {
    if (!isReady(status)) return;
    guarded(status, [&] {
        using namespace nChecksum;
        logText(status, "\n**********************************************************************\n"
                        "** Resetting all EEPROM constants to approximate or nominal values. **\n"
                        "** External cal, self-cal, and factory-programmed data invalidated. **\n"
                        "**********************************************************************\n");
        eepromMap->resetAllToDefaults(status);
        mapState = tMapState::resetToNominal;
        const auto factory = getFactoryChecksums().all;
        acceptChecksums({factory[0], factory[1], kExtCal1, kExtCal2, kSelfCal1, kSelfCal2}, status);
        if (session && status.isNotFatal()) onEepromReset(status);
    });
}

tCalendarTime tCalibrationManager::getCalibrationDateFields(u32 area, tStatus2& status) {
    isReady(status);
    const tCalType type = toCalType(area, status);
    return guarded(status, [&] { return eepromMap->getCalibrationDateTime(type, status); });
}

tFixedTime tCalibrationManager::getLastCalibrationDate(u32 area, tStatus2& status) {
    constexpr tFixedTime kInvalid{kSecondsFrom1904To1970 - 1}; // -1 to the C library
    isReady(status);
    const tCalType type = toCalType(area, status);
    const tFixedTime date = guarded(status, [&] { return eepromMap->getCalibrationTimestamp(type, status); });
    if (date == kInvalid) raise(status, kInvalidCalibrationDate);
    return status.isFatal() ? tFixedTime() : date;
}

double tCalibrationManager::getLastCalibrationTemperature(u32 area, tStatus2& status) {
    isReady(status);
    const tCalType type = toCalType(area, status);
    return guarded(status,
                   [&] { return eepromMap->getF32Value("CalTemperature;" + calTypeKeyPart(type, status), status); });
}

u32 tCalibrationManager::getCalibrationRecordValue(tStatus2& status) {
    isReady(status);
    return guarded(status, [&] { return eepromMap->getU16Value("RecommendedCalInterval;", status); });
}

bool tCalibrationManager::checkPassword(std::u16string_view password, tStatus2& status) {
    const bool isStored = eepromMap->isChecksumValid(getFactoryChecksums().ofPassword, status);
    const std::u16string right =
        isStored ? eepromMap->getWideTextValue(kPasswordEntry, status) : getDefaultCalibrationPassword(status);
    return status.isNotFatal() && password == right;
}

void tCalibrationManager::changePassword(std::u16string_view oldPassword, std::u16string_view newPassword,
                                         tStatus2& status) {
    isReadyToStore(status);
    if (!guarded(status, [&] { return checkPassword(oldPassword, status); })) raise(status, kWrongPassword);
    if (newPassword.size() > kLongestText) raise(status, kPasswordTooLong);
    storeText(kPasswordEntry, newPassword, status);
}

std::u16string tCalibrationManager::getInformationText(tStatus2& status) {
    isReady(status);
    return guarded(status, [&] { return eepromMap->getWideTextValue(kUserTextEntry, status); });
}

void tCalibrationManager::setInformationText(std::u16string_view text, tStatus2& status) {
    if (isReadyToStore(status) && text.size() > kLongestText) raise(status, kInformationTextCutOff);
    storeText(kUserTextEntry, text, status);
}

// A commit of the session's map would write the session's work, so the text goes through a map of its own.
void tCalibrationManager::storeText(std::string_view entry, std::u16string_view text, tStatus2& status) {
    if (status.isFatal()) return;
    guarded(status, [&] {
        if (!session) return commitText(*eepromMap, entry, text, status);
        const tScopeTask second = createScopeTask(status);
        if (status.isNotFatal()) commitText(*second.deviceExpert->getEepromMap(), entry, text, status);
        setText(*eepromMap, entry, text, status);
    });
    if (!session) reloadMap(status);
}

}

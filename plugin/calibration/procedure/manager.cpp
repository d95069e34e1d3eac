#include "plugin/calibration/procedure/manager.h"

#include "framework/attributes/catalogue/calibration.h"
#include "framework/attributes/catalogue/calibration_procedure.h"
#include "framework/calibration/procedure_values.h"
#include "framework/devices/eeprom_layout.h"
#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/calibration_procedure.h"
#include "framework/status/catalogue/devices.h"
#include "plugin/hardware/eeprom/brackets.h"

namespace nZVCALPR4QLR100 {

using nZVCAL100::kOfExternalCalibration, nZVCAL100::kOfSelfCalibration;
using nZVQLR100::accessStorage, nZVQLR100::openStorage, nZVQLR100::tAccess;

template <class T> T tCalibrationManager::getProvided(tAttributeID<T> id, tStatus2& status) {
    tValue<T> value;
    if (device.check(status)) device.getProvider().getValue({}, id, value, status);
    return status.isFatal() ? T() : value.get();
}

void tCalibrationManager::initialize(const tDriverProxy& proxy, tStatus2& status) {
    guarded(status, [&] {
        collector.reset();
        device.connect(proxy, status);
        storage = device.queryStorage(status);
        supportsExternalCalibration = getProvided(kSupportsExternalCalibration, status) != 0;
        supportsSelfCalibration = getProvided(kSupportsSelfCalibration, status) != 0;
        auto created = createInstanceOf<nZVCAL110::iCalibrationDataCollector>(
            narrowClassName(getProvided(kDataCollectorClassName, status)), status);
        if (created) created->initializeCollector(device.getProxy(), status);
        if (status.isNotFatal()) collector = std::move(created);
    });
}

nZVORB100::tObject* tCalibrationManager::queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) {
    return status.isNotFatal() && wanted.getName() == nZVCAL110::kDataCollectorClass ? collector.get() : nullptr;
}

bool tCalibrationManager::isReady(tStatus2& status) const {
    if (!collector) raise(status, kNullPointer);
    return status.isNotFatal();
}

bool tCalibrationManager::checkSupport(bool isSupported, tStatus2& status) const {
    if (isReady(status) && !isSupported) raise(status, kCalibrationNotSupported);
    return status.isNotFatal();
}

void tCalibrationManager::resetCollector(tStatus2& status) {
    collector->setContext({}, status);
    collector->clearCollectedData(status);
}

// The data are cleared also after a failure.
void tCalibrationManager::storeCollected(u32 area, tStatus2& status) {
    collector->addDateAndTemperature(area, status);
    collector->store(area, status);
    always(status, [&](tStatus2& own) { collector->clearCollectedData(own); });
}

void tCalibrationManager::openExternalSession(std::u16string_view password, u32& token, tStatus2& status) {
    if (!checkSupport(supportsExternalCalibration, status)) return;
    if (!checkPassword(password, status)) raise(status, kWrongPassword);
    if (session) raise(status, kProcedureSessionOpen);
    if (status.isFatal()) return;
    session.emplace(static_cast<nZVCAL100::iCalibrationManager*>(this), status);
    resetCollector(status);
    if (status.isFatal()) return session.reset();
    token = session->number;
}

void tCalibrationManager::closeExternalSession(u32 action, u32& token, tStatus2& status) {
    if (!session || token != session->number) return raise(status, kWrongSessionToken);
    session.reset();
    token = 0;
    if (action == nZVCAL100::kCommitSession) return storeCollected(kExternalCalibration, status);
    always(status, [&](tStatus2& own) { collector->clearCollectedData(own); });
}

void tCalibrationManager::selfCalibrate(tStatus2& status) {
    if (!checkSupport(supportsSelfCalibration, status)) return;
    if (session) return raise(status, kProcedureSessionOpen);
    resetCollector(status);
    tCalibrationContext setUp;
    setUp.setValue(kCalibrationItem, kSelfCalibrationSetUp, status);
    collector->acquire(setUp, status);
    storeCollected(kSelfCalibration, status);
}

void tCalibrationManager::restoreCalibration(tStatus2& status) {
    if (!checkSupport(supportsExternalCalibration, status)) return;
    const auto open = openStorage(*storage, status);
    const auto writing = accessStorage(*storage, tAccess::writing, status);
    guarded(status, [&] { storage->copyExternalToSelfArea(status); });
}

double tCalibrationManager::readHeaderItem(u32 area, u32 ofSelfCalibration, u32 ofExternalCalibration,
                                           tStatus2& status) {
    if (!checkSupport(area == kOfSelfCalibration || area == kOfExternalCalibration, status)) return 0.0;
    const tFinally close(status, [&](tStatus2& own) { storage->close(own); });
    tStatus2 reading;
    tValue<double> value;
    guarded(reading, [&] {
        storage->open(reading);
        storage->setCalibrationArea(area == kOfSelfCalibration ? kSelfCalibration : kExternalCalibration, reading);
        tCalibrationContext item;
        item.setEntry(area == kOfSelfCalibration ? ofSelfCalibration : ofExternalCalibration, nullptr, reading);
        storage->readStagedValue(item, value, reading);
    });
    reading.isFatal() ? raise(status, kCalibrationNotSupported) : status.merge(reading);
    return value.get();
}

tFixedTime tCalibrationManager::getLastCalibrationDate(u32 area, tStatus2& status) {
    const double seconds = readHeaderItem(area, kSelfCalibrationDate, kExternalCalibrationDate, status);
    return status.isFatal() ? tFixedTime() : tFixedTime::fromSeconds(seconds);
}

double tCalibrationManager::getLastCalibrationTemperature(u32 area, tStatus2& status) {
    const double degrees = readHeaderItem(area, kSelfCalibrationTemperature, kExternalCalibrationTemperature, status);
    return status.isFatal() ? 0.0 : degrees;
}

std::u16string tCalibrationManager::readText(u32 item, tStatus2& status) {
    return guarded(status, [&] {
        tCalibrationContext context;
        context.setValue(kInformationItem, item, status);
        tValue<tText> text;
        storage->readStagedValue(context, text, status);
        return status.isFatal() ? std::u16string() : text.get().getText();
    });
}

void tCalibrationManager::writeText(u32 item, std::u16string_view text, tStatus2& status) {
    const auto writing = accessStorage(*storage, tAccess::writing, status);
    guarded(status, [&] {
        tCalibrationContext context;
        context.setValue(kInformationItem, item, status);
        storage->writeValue(context, tValue<tText>(text), status);
    });
}

bool tCalibrationManager::checkPassword(std::u16string_view password, tStatus2& status) {
    if (!isReady(status)) return false;
    const auto open = openStorage(*storage, status);
    storage->setCalibrationArea(kExternalCalibration, status);
    const bool matches = password == readText(kCalibrationPassword, status) ||
                         (password == readText(kVendorText, status) && !password.empty());
    return matches && status.isNotFatal();
}

void tCalibrationManager::changePassword(std::u16string_view oldPassword, std::u16string_view newPassword,
                                         tStatus2& status) {
    if (!checkSupport(supportsExternalCalibration, status)) return;
    if (newPassword.size() >= kLongestText) raise(status, kPasswordTooLong);
    if (!checkPassword(oldPassword, status)) raise(status, kWrongPassword);
    if (status.isFatal()) return;
    const auto open = openStorage(*storage, status);
    storage->setCalibrationArea(kExternalCalibration, status);
    writeText(kCalibrationPassword, newPassword, status);
}

std::u16string tCalibrationManager::getInformationText(tStatus2& status) {
    if (!isReady(status)) return {};
    const auto open = openStorage(*storage, status);
    return readText(kInformationText, status);
}

void tCalibrationManager::setInformationText(std::u16string_view text, tStatus2& status) {
    if (!isReady(status)) return;
    {
        const auto open = openStorage(*storage, status);
        writeText(kInformationText, text, status);
    }
    if (text.size() > getInformationTextMaximumLength(status) && status.getCode() == 0)
        raise(status, kInformationTextCutOff);
}

u32 tCalibrationManager::getInformationTextMaximumLength(tStatus2& status) {
    return getProvided(kLongestInformationText, status);
}

bool tCalibrationManager::isSelfCalibrationSupported(tStatus2& status) {
    return status.isNotFatal() && supportsSelfCalibration;
}

u32 tCalibrationManager::getCalibrationRecordValue(tStatus2& status) {
    return getProvided(kCalibrationRecordValue, status);
}

}

REGISTER_CLASS(nZVCALPR4QLR100, tCalibrationManager);

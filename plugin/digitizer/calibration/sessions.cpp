// The manager's self-calibration and external sessions.

#include "framework/attributes/catalogue/digitizer.h"
#include "framework/status/always.h"
#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/devices.h"
#include "framework/status/catalogue/digitizer_calibration.h"
#include "plugin/digitizer/calibration/calibration_manager.h"
#include "plugin/digitizer/eeprom/gavrik_map.h"

namespace nZVHSDC4QLR100 {

using namespace nZVHSDR4QLR100::nChecksum;
using nZVCAL100::kOfExternalCalibration, nZVCAL100::kOfSelfCalibration;

void tCalibrationManager::selfCalibrate(tStatus2& status) {
    if (session) raise(status, kCalibrationManagerInUse);
    if (!isReadyToStore(status)) return;
    guarded(status, [&] {
        constexpr const char* kMapRevision = "EEPROMMapRevision;";
        constexpr u8 kRevisionWithSelfCalibration = 2;
        resetDevice(status);
        eepromMap->resetAreaToDefaults(kSelfCalSection, status);
        channelAttrs.set(kOfDevice, kSelfCalibrationRuns, 1u, status);
        if (eepromMap->getU8Value(kMapRevision, status) < kRevisionWithSelfCalibration)
            eepromMap->setUnsignedValue(kMapRevision, kRevisionWithSelfCalibration, status);
        acceptChecksums({kSelfCal1, kSelfCal2}, status);

        if (status.isNotFatal()) prepareSelfCalibration(status);
        acquireRuntime(status);
        if (status.isNotFatal()) afterRuntimeAcquired(status);
        noteText.clear();
        if (status.isNotFatal()) runSelfCalibration(status);
        completeArea(kOfSelfCalibration, status);
        eepromMap->commit(status);
    });
    endCalibration(status.isNotFatal(), status);
    guarded(status, [&] {
        const u64 milliseconds = timer.getElapsedTime(tTimerTimeUnit::milliseconds, status);
        logText(status, "Total self-cal time in driver: %1.2f\n", static_cast<double>(milliseconds) / 1000.0);
    });
}

void tCalibrationManager::restoreCalibration(tStatus2& status) { raise(status, kCalibrationNotSupported); }

void tCalibrationManager::openExternalSession(std::u16string_view password, u32& token, tStatus2& status) {
    openSession(password, token, status);
}

void tCalibrationManager::openSessionWithoutPassword(u32& token, tStatus2& status) { openSession({}, token, status); }

void tCalibrationManager::openSession(std::optional<std::u16string_view> password, u32& token, tStatus2& status) {
    token = 0;
    if (session) raise(status, kCalibrationManagerInUse);
    if (!isReadyToStore(status)) return;
    if (password && !guarded(status, [&] { return checkPassword(*password, status); })) raise(status, kWrongPassword);
    if (status.isFatal()) return;

    guarded(status, [&] {
        session.emplace(this, status);
        resetDevice(status);
        if (status.isFatal()) return;
        textLogEnabled = true;
        calibrationComplete = false;
        resetCalibrationAreas(status);
        channelAttrs.set(kOfDevice, kExternalCalibrationRuns, 1u, status);
        if (status.isNotFatal()) onExternalSessionOpened(status);
    });
    if (status.isNotFatal()) {
        token = session->number;
        return;
    }
    session.reset();
    reloadMap(status);
}

void tCalibrationManager::resetCalibrationAreas(tStatus2& status) {
    if (!isReady(status)) return;
    eepromMap->resetAreaToDefaults(kExtCalSection, status);
    acceptChecksums({kExtCal1, kExtCal2}, status);
    eepromMap->resetAreaToDefaults(kSelfCalSection, status);
    acceptChecksums({kSelfCal1, kSelfCal2}, status);
}

void tCalibrationManager::validateSessionToken(u32 token, tStatus2& status) const {
    if (!session || token != session->number) raise(status, kWrongSessionToken);
}

void tCalibrationManager::closeExternalSession(u32 action, u32& token, tStatus2& status) {
    tStatus2 refusal;
    hasTask(refusal);
    validateSessionToken(token, refusal);
    if (action != nZVCAL100::kCommitSession && action != nZVCAL100::kDiscardSession)
        raise(refusal, kUnknownCloseAction);
    if (refusal.isFatal()) return status.merge(refusal);

    const bool commits = action == nZVCAL100::kCommitSession;
    if (commits)
        guarded(status, [&] {
            beforeExternalCommit(status);
            acquireRuntime(status);
            completeArea(kOfExternalCalibration, status);
            eepromMap->commit(status);
        });
    session.reset();
    token = 0;
    endCalibration(commits && status.isNotFatal(), status);
}

// Afterwards the device is free, and the map holds what the EEPROM holds.
void tCalibrationManager::endCalibration(bool hasSucceeded, tStatus2& status) {
    tStatus2 dropped; // the outcome of the calibration stands
    resetDevice(dropped);
    if (!hasSucceeded) restoreTask();
    reloadMap(status);
}

void tCalibrationManager::completeArea(u32 area, tStatus2& status) {
    if (status.isNotFatal()) onAreaComplete(area, status);
    updateEepromMapRevisions(area, status);
}

void tCalibrationManager::updateEepromMapRevisions(u32 area, tStatus2& status) {
    if (state != tState::runtimeAcquired) raise(status, kCalibrationManagerNotReady);
    if (area != kOfSelfCalibration && area != kOfExternalCalibration) raise(status, kUnknownCalibrationArea);
    if (status.isFatal()) return;
    const std::string revision = area == kOfSelfCalibration ? "SelfCalEEPROMMapRevision;" : "ExtCalEEPROMMapRevision;";
    const std::string current = "Current" + revision, oldest = "OldestCompatible" + revision;
    if (area == kOfExternalCalibration && !calibrationComplete &&
        (eepromMap->getU32Value(current, status) != calConstants->currentExtCalMapRevision ||
         eepromMap->getU32Value(oldest, status) != calConstants->oldestExtCalMapRevision))
        raise(status, kExternalCalibrationPartial);
    eepromMap->resetEntryToDefault(current, status);
    eepromMap->resetEntryToDefault(oldest, status);
}

template <class Adjust> void tCalibrationManager::adjust(u32 token, tStatus2& status, Adjust hook) {
    hasTask(status);
    validateSessionToken(token, status);
    if (status.isFatal()) return;
    acquireRuntime(status);
    guarded(status, hook);
    if (status.isFatal()) restoreTask();
}

void tCalibrationManager::selfCalibrateInSession(u32 token, tStatus2& status) {
    adjust(token, status, [&] {
        eepromMap->resetAreaToDefaults(kSelfCalSection, status);
        channelAttrs.set(kOfDevice, kSelfCalibrationRuns, 1u, status);
        if (status.isNotFatal()) runSelfCalibration(status);
        channelAttrs.set(kOfDevice, kSelfCalibrationRuns, 0u, status);
        completeArea(kOfSelfCalibration, status);
    });
}

void tCalibrationManager::calAdjustRange(u32 token, std::u16string_view channels, double range, double stimulus,
                                         tStatus2& status) {
    adjust(token, status, [&] { doCalAdjustRange(channels, range, stimulus, status); });
}

void tCalibrationManager::calAdjustOffsetRange(u32 token, std::u16string_view channels, double range, double stimulus,
                                               tStatus2& status) {
    adjust(token, status, [&] { doCalAdjustOffsetRange(channels, range, stimulus, status); });
}

void tCalibrationManager::calAdjustCompensationAttenuator(u32 token, std::u16string_view channels, double range,
                                                          tStatus2& status) {
    adjust(token, status, [&] { doCalAdjustCompensationAttenuator(channels, range, status); });
}

void tCalibrationManager::calAdjustSingleValue(u32 token, double value, tStatus2& status) {
    adjust(token, status, [&] { doCalAdjustSingleValue(value, status); });
}

void tCalibrationManager::calAdjustChannelValue(u32 token, u32 channel, double value, tStatus2& status) {
    adjust(token, status, [&] { doCalAdjustChannelValue(channel, value, status); });
}

void tCalibrationManager::calAdjustChannelValues(u32 token, u32 channel, double first, double second, double extra,
                                                 tStatus2& status) {
    adjust(token, status, [&] { doCalAdjustChannelValues(channel, first, second, extra, status); });
}

void tCalibrationManager::calAdjustChannelValuesB(u32 token, u32 channel, double first, double second, double extra,
                                                  tStatus2& status) {
    adjust(token, status, [&] { doCalAdjustChannelValuesB(channel, first, second, extra, status); });
}

void tCalibrationManager::calAdjustWithData(u32 token, std::span<const double> data, tStatus2& status) {
    adjust(token, status, [&] { doCalAdjustWithData(data, status); });
}

}

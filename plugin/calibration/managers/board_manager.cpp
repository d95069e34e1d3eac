// Calibrations and their sessions. What is stored beside the constants is in board_manager_items.cpp.

#include "plugin/calibration/managers/board_manager.h"

#include "framework/calibration/calibration_date.h"
#include "framework/platform/host_name.h"
#include "framework/status/catalogue/calibration.h"
#include "framework/status/report.h"
#include "plugin/calibration/board/calibration_helpers.h"
#include "plugin/calibration/managers/step_failure.h"
#include "plugin/hardware/eeprom/brackets.h"
#include "plugin/hardware/eeprom/calibration_values.h"
#include "plugin/module/cal_blob_updater.h"
#include "plugin/module/child_devices/disabler.h"

namespace nZVQLR100 {
namespace {

using nEEPROMRequest::kStageItem;

// The keys of the limits of a rate serve a reference as well.
constexpr tReportKey kLowestAllowed = tReportKey::lowestRate, kHighestAllowed = tReportKey::highestRate;

constexpr std::u16string_view kAdjustmentDropped =
    u"An adjustment has failed after a successful one, so neither is stored; repeat the calibration";

}

tDCalCalibrationManager::tDCalCalibrationManager() = default;

tDCalCalibrationManager::~tDCalCalibrationManager() {
    tStatus2 dropped;
    endSession(dropped);
}

void tDCalCalibrationManager::_initialize(const tDriverProxy& driver, const tDeviceDescriptor&, tStatus2& status) {
    if (state != tState::idle) return raise(status, kSessionAlreadyOpen);
    device = driver;
    storage.initialize(driver, status);
    items.initialize(driver, status);
}

void tDCalCalibrationManager::selfCalibrate(tStatus2& status) {
    tBaseQIOCalibrationManager::selfCalibrate(status);
    if (status.isFatal()) return;
    if (!isLocalHost(device->getHostName())) return raise(status, kUndefined);
    if (state != tState::idle) return raise(status, kSessionAlreadyOpen);
    guarded(status, [&] {
        beginCalibration(status);
        storage.open(status);
        storage.setCalibrationArea(kSelfCalibration, status);
        if (status.isNotFatal()) helpers->getCalibrator().selfCalibrate(status);
        stageTemperature(status);
        finishSession(true, status);
    });
    releaseHelpers(status);
    replaceStepFailure(kSelfCalibrationFailed, status);
    tStatus2 dropped; // the outcome of the calibration stands
    endSession(dropped);
}

void tDCalCalibrationManager::openExternalSession(std::u16string_view password, u32& token, tStatus2& status) {
    checkExternalCalibration(status);
    checkPassword(password, status);
    if (state != tState::idle) raise(status, kSessionAlreadyOpen);
    if (status.isFatal()) return;
    guarded(status, [&] {
        session.emplace(static_cast<nZVCAL100::iCalibrationManager*>(this), status);
        storage.open(status);
        storage.setCalibrationArea(kExternalCalibration, status);
    });
    if (status.isFatal()) return endSession(status);
    token = session->number;
    state = tState::open;
}

void tDCalCalibrationManager::adjustExternal(double referenceValue, tStatus2& status) {
    if (state == tState::idle) return raise(status, kWrongSessionToken);
    guarded(status, [&] {
        const double lowest = board->calibration->lowestReference, highest = board->calibration->highestReference;
        if (referenceValue >= lowest && referenceValue <= highest) return;
        if (state == tState::open) state = tState::failed;
        raise(status, kReferenceOutOfRange,
              tReport().refused(referenceValue).add(kLowestAllowed, lowest).add(kHighestAllowed, highest));
    });
    if (status.isFatal()) return;
    state = state == tState::open || state == tState::failed ? tState::failed : tState::failedAfterAdjustment;
    guarded(status, [&] {
        beginCalibration(status);
        if (status.isNotFatal()) helpers->getCalibrator().adjustExternal(referenceValue, status);
        if (status.isNotFatal())
            sendCalibrationItemF32(storage, kStageItem, kReferenceVoltage,
                                   helpers->getCalibrator().getReferenceVoltage(), status);
        stageTemperature(status);
        replaceStepFailure(kExternalCalibrationFailed, status);
    });
    releaseHelpers(status); // so that steps of the same session can use the inputs and outputs
    if (status.isNotFatal()) state = tState::adjusted;
}

void tDCalCalibrationManager::closeExternalSession(u32 action, u32& token, tStatus2& status) {
    if (state == tState::idle || token != session->number) return raise(status, kWrongSessionToken);
    token = 0;
    if (action == nZVCAL100::kCommitSession && state != tState::failed)
        guarded(status, [&] {
            if (state == tState::failedAfterAdjustment)
                return raise(status, kExternalCalibrationFailed, because(kAdjustmentDropped));
            finishSession(state == tState::adjusted, status);
        });
    endSession(status);
}

void tDCalCalibrationManager::beginCalibration(tStatus2& status) {
    releaseHelpers(status);
    helpers = tCalibrationHelpers::create(*device, *board, storage, status);
    if (isHeld) return;
    device->control(nDriverRequest::kBeginHold, nullptr, nullptr, status);
    isHeld = status.isNotFatal();
}

// Right after the measurement: at the commit, a task may be using the input that the sensor needs.
void tDCalCalibrationManager::stageTemperature(tStatus2& status) {
    if (status.isFatal() || !board->calibration->hasTemperature) return;
    const float degrees = helpers->getCalibrator().measureBoardTemperature(status);
    sendCalibrationItemF32(storage, kStageItem, kCalibrationTemperature, degrees, status);
}

// Commits what the storage has staged, with the date.
void tDCalCalibrationManager::finishSession(bool hasAdjusted, tStatus2& status) {
    const u64 date = currentCalibrationDate();
    const u32 area = storage.getCalibrationArea(status);
    if (status.isFatal()) return;
    if (!hasAdjusted) return commitDate(date, status);

    sendCalibrationItem64(storage, kStageItem, date, status);
    releaseHelpers(status);
    if (status.isFatal()) return;
    commitConstants(area, status);
    runCalBlobUpdater(device->getDeviceGUID(), device->getHostName(), storage, *board, status);
}

// A session without an adjustment has only verified the board.
void tDCalCalibrationManager::commitDate(u64 date, tStatus2& status) {
    sendCalibrationItem64(storage, kStageItem, date, status);
    const auto access = accessEEPROM(*device, status);
    const auto writing = accessStorage(storage, tAccess::writing, status);
    storage.commitStagedWrites(status);
}

void tDCalCalibrationManager::commitConstants(u32 area, tStatus2& status) {
    tChildDeviceDisabler disabler(*device);
    const auto children = disableChildren(disabler, status);
    const auto access = accessEEPROM(*device, status);
    const auto writing = accessStorage(storage, tAccess::writing, status);
    storage.commitStagedWrites(status);
    if (area == kExternalCalibration) storage.copyExternalToSelfArea(status);
}

void tDCalCalibrationManager::releaseHelpers(tStatus2& status) {
    if (helpers) helpers->release(status);
    helpers.reset();
}

void tDCalCalibrationManager::releaseHold(tStatus2& status) {
    if (!isHeld) return;
    device->control(nDriverRequest::kEndHold, nullptr, nullptr, status);
    isHeld = status.isFatal();
}

// Closing the storage drops what is not committed.
void tDCalCalibrationManager::endSession(tStatus2& status) {
    state = tState::idle;
    session.reset();
    releaseHelpers(status);
    always(status, [&](tStatus2& own) { storage.close(own); });
    always(status, [&](tStatus2& own) { releaseHold(own); });
}

}

REGISTER_CLASS(nZVQLR100, tDCalCalibrationManager);

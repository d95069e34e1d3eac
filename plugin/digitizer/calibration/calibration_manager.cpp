// The manager's device, task and runtime.

#include "plugin/digitizer/calibration/calibration_manager.h"

#include "framework/status/always.h"
#include "framework/status/catalogue/digitizer_calibration.h"
#include "framework/tasks/channel_range.h"
#include "framework/tasks/device_reset.h"
#include "framework/tasks/measurement_task.h"
#include "plugin/digitizer/calibration/log_file.h"
#include "plugin/digitizer/experts/expert_interface.h"
#include "plugin/digitizer/graph/attribute_ids.h"

REGISTER_CLASS(nZVDSS4QLR100, iDriverRecipient);
REGISTER_CLASS(nZVHSDC4QLR100, tCalibrationManager);

namespace nZVHSDC4QLR100 {
namespace {

std::u16string getChannelRange(u32 channelCount) { return u"scopeCh0:" + toUtf16(std::to_string(channelCount - 1)); }

}

tCalibrationManager::tCalibrationManager() {
    tStatus2 dropped;
    timer.start(dropped);
}

tCalibrationManager::~tCalibrationManager() {
    tStatus2 status;
    destroyCalibrationTask(status);
    if (device && !textLog.empty() && isCalibrationLogWanted())
        guarded(status, [&] { appendToLogFile(*device, deviceName, textLog); });
}

void tCalibrationManager::setDriver(const tDriverProxy& driver, tStatus2& status) {
    if (state != tState::constructed) raise(status, kCalibrationManagerInUse);
    guarded(status, [&] {
        const tMHWConfiguration host(driver.getHostName(), status);
        deviceName = host.getDeviceConfiguration().getDeviceIdentifier(driver.getDeviceGUID(), status);
        if (status.isFatal()) return;
        device = driver;
        state = tState::driverSet;
        createCalibrationTask(status);

        const bool isLogWanted = status.isNotFatal() && isCalibrationLogWanted();
        textLogEnabled |= isLogWanted;
        hwsLogger.options = {.enabled = isLogWanted,
                             .selectAllSteps = true,
                             .logAfterError = true,
                             .stepFilter = {"_calibrateImmediateTriggerTimeBad"}};
    });
}

tCalibrationManager::tScopeTask tCalibrationManager::createScopeTask(tStatus2& status) const {
    tScopeTask created{std::make_unique<tMeasurementTask>(device->getHostName())};
    const std::u16string range = getChannelRange(channelCount);
    addChannels(*created.task, deviceName + u'/' + range, range, status);
    created.deviceExpert =
        castTo<nZVHSDE4QLR100::iHSDDeviceExpert>(created.task->queryExpert<iDeviceExpert>(status), status);
    if (created.deviceExpert && !created.deviceExpert->getEepromMap()) raise(status, kNoEepromMap);
    return created;
}

void tCalibrationManager::createCalibrationTask(tStatus2& status) {
    if (state == tState::constructed) raise(status, kCalibrationManagerNotReady);
    if (status.isFatal() || state != tState::driverSet) return;
    guarded(status, [&] {
        channelNames = nZVMEL200::expandChannelRange(getChannelRange(channelCount));
        channelNames.push_back(u"TRIG");
        scope = createScopeTask(status);
        channelAttrs.bind(scope.task.get(), status);
        if (!calConstants) loadConstants(status);
    });
    if (status.isFatal()) return destroyCalibrationTask(status);
    eepromMap = scope.deviceExpert->getEepromMap();
    state = tState::taskCreated;
}

// Without verifying the task: damaged constants would fail it, and it is the calibration that repairs them.
void tCalibrationManager::loadConstants(tStatus2& status) {
    const auto* const variant = channelAttrs.find(kOfTiming, kDeviceVariant, status);
    if (status.isNotFatal()) calConstants = createConstants(variant ? variant->getRequestedValue() : 0);
    if (!calConstants) raise(status, kCalibrationManagerNotReady);
}

// The work of an open session goes with the map, so the session ends too.
void tCalibrationManager::destroyCalibrationTask(tStatus2& status) {
    for (tMeasurementTask* const task : {scope.task.get(), auxTask.get()})
        if (task) always(status, [&](tStatus2& own) { task->uncommit(own); });
    session.reset();
    channelAttrs.unbind();
    secondAttrs.unbind();
    channelNames.clear();
    eepromMap = nullptr;
    mapState = tMapState::asRead;
    scope = {};
    auxTask.reset();
    state = std::min(state, tState::driverSet);
}

bool tCalibrationManager::hasTask(tStatus2& status) const {
    if (state < tState::taskCreated) raise(status, kCalibrationManagerNotReady);
    return status.isNotFatal();
}

bool tCalibrationManager::isReady(tStatus2& status) {
    if (hasTask(status) && mapState == tMapState::stale) reloadMap(status);
    return status.isNotFatal();
}

// A commit writes all bytes between its first and its last change, so what another manager has stored is read first.
bool tCalibrationManager::isReadyToStore(tStatus2& status) {
    if (hasTask(status) && !session && mapState != tMapState::resetToNominal) reloadMap(status);
    return status.isNotFatal();
}

// Whatever the status holds.
void tCalibrationManager::reloadMap(tStatus2& status) {
    mapState = tMapState::stale;
    always(status, [&](tStatus2& own) {
        eepromMap->read(own);
        if (own.isNotFatal()) mapState = tMapState::asRead;
    });
}

void tCalibrationManager::acquireRuntime(tStatus2& status) {
    if (state == tState::runtimeAcquired) return;
    guarded(status, [&] {
        const u32 resolution = channelAttrs.get(kOfDevice, kDigitizerResolution, status);
        const u32 sampleBits = channelAttrs.get(kOfDevice, kSampleSize, status);
        if (std::min(resolution, sampleBits) < 1 || std::max(resolution, sampleBits) > 32)
            raise(status, kUnsupportedSampleBits);
        if (status.isFatal()) return;
        bytesPerSample = sampleBits / 8;
        codeCount = static_cast<u32>(u64{1} << resolution);
        commitTask(status);
        if (askForMegaPrimitive(status)) state = tState::runtimeAcquired;
    });
}

iMegaPrimitive* tCalibrationManager::askForMegaPrimitive(tStatus2& status) {
    tFixedSizeControlParameterBlock answer(sizeof(u64));
    scope.task->control(
        {scope.deviceExpert->getAcquisitionPrimitiveId(status), nZVHSDR4QLR100::nMegaRequest::kGetPrimitive}, nullptr,
        &answer, status);
    auto* const primitive = reinterpret_cast<iMegaPrimitive*>(answer.readU64(status));
    if (!primitive) raise(status, kNoMegaPrimitive);
    return status.isFatal() ? nullptr : primitive;
}

// Each commit of a changed task makes a new primitive, so none is kept.
iMegaPrimitive* tCalibrationManager::getMegaPrimitive(tStatus2& status) {
    if (state != tState::runtimeAcquired) raise(status, kNoMegaPrimitive);
    return status.isFatal() ? nullptr : askForMegaPrimitive(status);
}

void tCalibrationManager::commitTask(tStatus2& status) {
    if (hasTask(status)) scope.task->commit(status);
}

void tCalibrationManager::restartTask(tStatus2& status) {
    if (!hasTask(status)) return;
    scope.task->stop(status);
    scope.task->start(status);
}

void tCalibrationManager::stopTask(tStatus2& status) {
    if (scope.task) scope.task->stop(status);
}

void tCalibrationManager::resetDevice(tStatus2& status) {
    if (status.isFatal()) return;
    state = std::min(state, tState::taskCreated);
    nZVMEL200::resetDevice(*device, status);
}

// A step that has failed may leave values that the task refuses, and the next step begins with a verify.
void tCalibrationManager::restoreTask() {
    if (!scope.task) return;
    tStatus2 dropped; // the caller learns what failed first
    scope.task->uncommit(dropped);
    always(dropped, [&](tStatus2& own) { beforeRuntimeReacquired(own); });
}

}

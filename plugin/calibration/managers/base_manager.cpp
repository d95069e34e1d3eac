#include "plugin/calibration/managers/base_manager.h"

#include "framework/attributes/catalogue/calibration.h"
#include "framework/devices/driver_requests.h"
#include "framework/devices/eeprom_layout.h"
#include "framework/status/catalogue/devices.h"

namespace nZVQLR100 {

void tBaseQIOCalibrationManager::initialize(const tDriverProxy& device, tStatus2& status) {
    guarded(status, [&] {
        if (const auto* product = findDeviceDescriptor(device.query(nDriverRequest::kGetProductID, status), status))
            bind(device, *product, status);
    });
}

void tBaseQIOCalibrationManager::bind(const tDriverProxy& device, const tDeviceDescriptor& product, tStatus2& status) {
    if (!product.calibration) raise(status, kCalibrationNotSupported);
    guarded(status, [&] { _initialize(device, product, status); });
    if (status.isNotFatal()) board = &product;
}

nZVORB100::tObject* tBaseQIOCalibrationManager::queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) {
    return status.isNotFatal() && wanted.getName() == nZVCAL110::kDataCollectorClass ? this : nullptr;
}

const nBoards::tCalibration* tBaseQIOCalibrationManager::getCalibration(tStatus2& status) const {
    if (!board) raise(status, kNullPointer);
    return status.isFatal() ? nullptr : board->calibration;
}

bool tBaseQIOCalibrationManager::checkExternalCalibration(tStatus2& status) const {
    const auto* calibration = getCalibration(status);
    if (calibration && !calibration->supportsExternalCalibration) raise(status, kCalibrationNotSupported);
    return status.isNotFatal();
}

u32 tBaseQIOCalibrationManager::getInformationTextMaximumLength(tStatus2& status) {
    return status.isFatal() ? 0 : kLongestText;
}

bool tBaseQIOCalibrationManager::isSelfCalibrationSupported(tStatus2& status) {
    return status.isNotFatal() && board && board->calibration->supportsSelfCalibration;
}

void tBaseQIOCalibrationManager::selfCalibrate(tStatus2& status) {
    if (!isSelfCalibrationSupported(status)) raise(status, kCalibrationNotSupported);
}

u32 tBaseQIOCalibrationManager::getCalibrationRecordValue(tStatus2& status) {
    const auto* calibration = getCalibration(status);
    return calibration ? calibration->recordValue : 0;
}

bool tBaseQIOCalibrationManager::checkAdjustment(const tCalibrationContext& context, tStatus2& status) const {
    const u32 kind = context.getValue(kCalibrationKind, status), item = context.getValue(kCalibrationItem, status);
    if (kind != nBoards::kAcquireContextKind || item != nBoards::kExternalAdjustmentItem)
        raise(status, kCalibrationNotSupported);
    return status.isNotFatal();
}

void tBaseQIOCalibrationManager::acquire(const tCalibrationContext& context, tStatus2& status) {
    if (checkAdjustment(context, status)) adjustExternal(context.getValue(kCalibrationReference, status), status);
}

}

REGISTER_CLASS(nZVQLR100, tBaseQIOCalibrationManager);

// Runs the requests of another host on the calibration manager of a device of this one. The manager exists while the
// supervisor is reserved.

#include "framework/calibration/calibration_manager.h"
#include "framework/devices/driver_requests.h"
#include "plugin/boards/device_descriptor.h"
#include "plugin/calibration/managers/remoting.h"
#include "plugin/module/request_supervisor.h"
#include "plugin/settings/parameter_block_check.h"
#include "plugin/settings/service.h"

namespace nZVQLR100 {
namespace {

using namespace nRemoteCalibration;
using tBlock = tFixedSizeControlParameterBlock;

// A block that is missing gives kNullPointer, one that is too small kUndefined.
template <class Use> void access(tBlock* block, tStatus2& status, Use use) {
    tParameterBlockValidateHelper::checkNotNull(block, status);
    if (status.isFatal()) return;
    tStatus2 own;
    use(*block, own);
    if (own.getCode() == kOutOfRange) return raise(status, kUndefined);
    status.merge(own);
}

class tRemotingCalibrationManagerSupervisor final
    : public tRegisteredDerived<tRemotingCalibrationManagerSupervisor, tRequestSupervisor> {
  public:
    void setSettings(const iPrimitiveSettings& wanted, tStatus2& status) override {
        if (const auto* own = castTo<tRemotingCalibrationManagerSettings>(&wanted, status))
            guarded(status, [&] { settings = own->fields(); });
    }

    // The settings come from a peer: the product ID that the device reports decides which class may be created.
    void reserve(tStatus2& status) override {
        guarded(status, [&] {
            const tDriverProxy device(settings.device);
            const auto* board = findDeviceDescriptor(device.query(nDriverRequest::kGetProductID, status), status);
            if (board && (!board->calibration || settings.managerClass != board->getCalibrationManagerClass()))
                raise(status, kWrongInterface);
            auto made = createInstanceOf<nZVCAL110::iCalibrationManager>(settings.managerClass, status);
            if (made) made->initialize(device, status);
            if (status.isNotFatal()) manager = std::move(made);
        });
    }
    void unreserve(tStatus2&) override { manager.reset(); }

    void control(u32 request, tBlock* in, tBlock* out, tStatus2& status) override {
        if (!manager) raise(status, kNullPointer);
        guarded(status, [&] { serve(request, in, out, status); });
    }

  private:
    void serve(u32 request, tBlock* in, tBlock* out, tStatus2& status) {
        const auto read = [&]<class T>(T (tBlock::*field)(tStatus2&)) {
            T value{};
            access(in, status, [&](tBlock& block, tStatus2& own) { value = (block.*field)(own); });
            return value;
        };
        const auto answer = [&](auto field, const auto& value) {
            access(out, status, [&](tBlock& block, tStatus2& own) { (block.*field)(value, own); });
        };
        if (request == kGetDate || request == kGetTemperature || request == kGetText)
            tParameterBlockValidateHelper::checkNotNull(out, status); // before the EEPROM is read
        switch (request) {
        case kGetDate: {
            const tFixedTime date = manager->getLastCalibrationDate(read(&tBlock::readU32), status);
            return access(out, status, [&](tBlock& block, tStatus2& own) { writeDate(date, block, own); });
        }
        case kGetTemperature:
            return answer(&tBlock::writeF64, manager->getLastCalibrationTemperature(read(&tBlock::readU32), status));
        case kGetText: return answer(&tBlock::writeWideString, manager->getInformationText(status));
        case kGetTextLength: return answer(&tBlock::writeU32, manager->getInformationTextMaximumLength(status));
        case kIsSelfCalibrationSupported: return answer(&tBlock::writeU32, manager->isSelfCalibrationSupported(status));
        case kSelfCalibrate: return manager->selfCalibrate(status);
        case kGetRecordValue: return answer(&tBlock::writeU32, manager->getCalibrationRecordValue(status));
        case kRestore: return manager->restoreCalibration(status);
        case kSetText: return manager->setInformationText(read(&tBlock::readWideString), status);
        default: return raise(status, kInternal);
        }
    }

    tRemotingCalibrationManagerFields settings;
    tOwned<nZVCAL110::iCalibrationManager> manager;
};

}
}

REGISTER_CLASS(nZVQLR100, tRemotingCalibrationManagerSupervisor);

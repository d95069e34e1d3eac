// The calibration manager of a device without hardware. It keeps the rules of sessions, checks no password and stores
// nothing, so that programs can try their calibration code on it.

#include "framework/attributes/catalogue/calibration.h"
#include "framework/calibration/token_manager.h"
#include "framework/devices/eeprom_layout.h"
#include "framework/status/catalogue/calibration.h"
#include "framework/status/catalogue/devices.h"
#include "plugin/calibration/managers/base_manager.h"

namespace nZVQLR100 {
namespace {

class tSimulatedCalibrationManager final
    : public tRegisteredDerived<tSimulatedCalibrationManager, tBaseQIOCalibrationManager> {
  public:
    void openExternalSession(std::u16string_view, u32& token, tStatus2& status) override {
        if (!checkExternalCalibration(status)) return;
        if (session) return raise(status, kSessionAlreadyOpen);
        token = session.emplace(static_cast<nZVCAL100::iCalibrationManager*>(this), status).number;
        if (status.isFatal()) session.reset();
    }
    void closeExternalSession(u32, u32& token, tStatus2& status) override {
        if (!session || token != session->number) return raise(status, kWrongSessionToken);
        session.reset();
        token = 0;
    }

    tFixedTime getLastCalibrationDate(u32, tStatus2&) override { return {}; }
    double getLastCalibrationTemperature(u32, tStatus2&) override { return 0.0; }
    void changePassword(std::u16string_view, std::u16string_view newPassword, tStatus2& status) override {
        if (newPassword.size() > kLongestText) raise(status, kPasswordTooLong);
    }
    std::u16string getInformationText(tStatus2&) override { return {}; }
    void setInformationText(std::u16string_view, tStatus2&) override {}
    void restoreCalibration(tStatus2& status) override { checkExternalCalibration(status); }
    void adjustExternal(double, tStatus2& status) override { checkExternalCalibration(status); }

    void setContext(const tCalibrationContext& context, tStatus2& status) override {
        if (context.getValue(kCalibrationKind, status) != nBoards::kSetContextKind)
            raise(status, kCalibrationNotSupported);
        checkExternalCalibration(status);
    }
    void acquire(const tCalibrationContext& context, tStatus2& status) override {
        if (checkAdjustment(context, status)) adjustExternal(0.0, status);
    }

  private:
    void _initialize(const tDriverProxy&, const tDeviceDescriptor&, tStatus2&) override {}

    std::optional<nZVMSAI100::tToken> session;
};

}
}

REGISTER_CLASS(nZVQLR100, tSimulatedCalibrationManager);

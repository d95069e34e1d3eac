#pragma once
// The manager of a calibration that is described by data. Its data collector measures and stores.
//
//                     closed                        open
//   self-calibrate    measures and stores, closed   kProcedureSessionOpen
//   open a session    open                          kProcedureSessionOpen
//   close             kWrongSessionToken            stores if it commits, closed
//
// What was collected is cleared at each of these steps, unless the step is refused.

#include "framework/calibration/data_collector.h"
#include "framework/calibration/token_manager.h"
#include "plugin/calibration/procedure/device_link.h"

namespace nZVCALPR4QLR100 {

// Operations give kNullPointer until it is initialised, and kCalibrationNotSupported for a kind of calibration that the
// device does not have.
class tCalibrationManager : public tRegistered<tCalibrationManager, nZVCAL110::iCalibrationManager> {
  public:
    void initialize(const tDriverProxy& proxy, tStatus2& status) override;
    // The data collector is available through this query.
    nZVORB100::tObject* queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) override;
    // The stored password matches, and so does the vendor text unless it is empty.
    bool checkPassword(std::u16string_view password, tStatus2& status);

    void openExternalSession(std::u16string_view password, u32& token, tStatus2& status) override;
    void closeExternalSession(u32 action, u32& token, tStatus2& status) override;
    void selfCalibrate(tStatus2& status) override;
    void restoreCalibration(tStatus2& status) override;

    // Raises kCalibrationNotSupported for what cannot be read.
    tFixedTime getLastCalibrationDate(u32 area, tStatus2& status) override;
    double getLastCalibrationTemperature(u32 area, tStatus2& status) override;
    void changePassword(std::u16string_view oldPassword, std::u16string_view newPassword, tStatus2& status) override;
    std::u16string getInformationText(tStatus2& status) override;
    void setInformationText(std::u16string_view text, tStatus2& status) override;
    u32 getInformationTextMaximumLength(tStatus2& status) override;
    bool isSelfCalibrationSupported(tStatus2& status) override;
    u32 getCalibrationRecordValue(tStatus2& status) override;

  private:
    bool isReady(tStatus2& status) const;
    bool checkSupport(bool isSupported, tStatus2& status) const;
    template <class T> T getProvided(tAttributeID<T> id, tStatus2& status);
    void resetCollector(tStatus2& status);
    void storeCollected(u32 area, tStatus2& status);

    double readHeaderItem(u32 area, u32 ofSelfCalibration, u32 ofExternalCalibration, tStatus2& status);
    // These two need the storage open.
    std::u16string readText(u32 item, tStatus2& status);
    void writeText(u32 item, std::u16string_view text, tStatus2& status);

    tDeviceLink device;
    nZVCAL110::iCalibrationStorage* storage = nullptr;
    tOwned<nZVCAL110::iCalibrationDataCollector> collector;
    bool supportsExternalCalibration = false, supportsSelfCalibration = false;
    std::optional<nZVMSAI100::tToken> session;
};

}

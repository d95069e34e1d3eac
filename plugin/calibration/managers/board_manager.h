#pragma once
// The calibration manager of a board. New constants are staged, and reach the EEPROM together or not at all.
//
//                     idle                 open                  adjusted              failed
//   self-calibrate    commits, idle        kSessionAlreadyOpen   kSessionAlreadyOpen   kSessionAlreadyOpen
//   open a session    open                 kSessionAlreadyOpen   kSessionAlreadyOpen   kSessionAlreadyOpen
//   adjust            kWrongSessionToken   adjusted, or failed
//   close, commit     kWrongSessionToken   the date, idle        everything, idle      nothing, idle (1)
//   close, discard    kWrongSessionToken   idle                  idle                  idle
//
// (1) If the failure has dropped an earlier adjustment of the session, the commit gives kExternalCalibrationFailed.
//
// The board is held from the first adjustment until its session ends. All other operations work in every state, through
// a storage of their own, and leave the session as it is.

#include "framework/calibration/token_manager.h"
#include "plugin/calibration/managers/base_manager.h"
#include "plugin/hardware/eeprom/runtime_manager.h"

namespace nZVQLR100 {

class tCalibrationHelpers;

class tDCalCalibrationManager final : public tRegisteredDerived<tDCalCalibrationManager, tBaseQIOCalibrationManager> {
  public:
    tDCalCalibrationManager();
    // An open session is discarded.
    ~tDCalCalibrationManager() override;

    // The stored password opens the session, and so does the vendor text unless it is empty. Anything else raises
    // kWrongPassword.
    void openExternalSession(std::u16string_view password, u32& token, tStatus2& status) override;
    // Raises kReferenceOutOfRange for a reference outside the range of the board. An earlier adjustment of the session
    // then stays, but a failed measurement drops it.
    void adjustExternal(double referenceValue, tStatus2& status) override;
    void closeExternalSession(u32 action, u32& token, tStatus2& status) override;
    void selfCalibrate(tStatus2& status) override;

    // A date or temperature that was never stored raises its own code, such as kNoSelfCalibrationDate. A board without
    // a sensor raises kNoTemperature.
    tFixedTime getLastCalibrationDate(u32 area, tStatus2& status) override;
    double getLastCalibrationTemperature(u32 area, tStatus2& status) override;
    // Raises kPasswordTooLong for more than four characters.
    void changePassword(std::u16string_view oldPassword, std::u16string_view newPassword, tStatus2& status) override;
    std::u16string getInformationText(tStatus2& status) override;
    // Warns with kInformationTextCutOff for more than five characters.
    void setInformationText(std::u16string_view text, tStatus2& status) override;
    void restoreCalibration(tStatus2& status) override;

  private:
    enum class tState { idle, open, adjusted, failed, failedAfterAdjustment };

    void _initialize(const tDriverProxy& driver, const tDeviceDescriptor& product, tStatus2& status) override;

    void beginCalibration(tStatus2& status);
    void releaseHelpers(tStatus2& status);
    void releaseHold(tStatus2& status);
    void stageTemperature(tStatus2& status);
    void finishSession(bool hasAdjusted, tStatus2& status);
    void commitDate(u64 date, tStatus2& status);
    void commitConstants(u32 area, tStatus2& status);
    void endSession(tStatus2& status);

    // Runs `work` while the storage `items` is open.
    template <class Work> void withItems(tStatus2& status, Work work);
    template <class Write> void writeGuarded(tStatus2& status, Write write);
    void selectArea(u32 area, tStatus2& status);
    void checkPassword(std::u16string_view password, tStatus2& status);

    std::optional<tDriverProxy> device;
    tQIOEEPROMRuntimeManager storage; // open during a calibration and its session
    tQIOEEPROMRuntimeManager items;
    std::unique_ptr<tCalibrationHelpers> helpers;
    tState state = tState::idle;
    std::optional<nZVMSAI100::tToken> session;
    bool isHeld = false; // also after the end of a hold has failed, so that the next calibration ends it
};

}

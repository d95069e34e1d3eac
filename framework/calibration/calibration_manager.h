#pragma once
// Who calibrates a device, and where its manager is obtained.

#include "framework/broker/class.h"
#include "framework/platform/fixed_time.h"
#include "framework/runtime/driver_proxy.h"

namespace nZVCAL100 {

// Which of a device's two calibrations is asked about.
constexpr u32 kOfSelfCalibration = 0, kOfExternalCalibration = 1;
// The action that closes a session. Any value but kCommitSession discards the session's work.
constexpr u32 kCommitSession = 0, kDiscardSession = 1;

class iCalibrationManager : public nZVORB100::tInterface<iCalibrationManager, nZVORB100::tObject> {
  public:
    // An external calibration takes place in a session, of which a manager has one at a time. Its token is never 0. On
    // a lab board, generator and shunts are measured with the input constants that were stored before: where the inputs
    // are far off, adjust the board in a session of its own first.
    virtual void openExternalSession(std::u16string_view password, u32& token, tStatus2& status) = 0;
    // A call with the right token ends the session, even if the status holds an error, and sets the token to 0.
    virtual void closeExternalSession(u32 action, u32& token, tStatus2& status) = 0;

    // Dates are in seconds since 1904, temperatures in degrees Celsius.
    virtual tFixedTime getLastCalibrationDate(u32 area, tStatus2& status) = 0;
    virtual double getLastCalibrationTemperature(u32 area, tStatus2& status) = 0;

    virtual void changePassword(std::u16string_view oldPassword, std::u16string_view newPassword, tStatus2& status) = 0;
    // A short text that the user may store in the device.
    virtual std::u16string getInformationText(tStatus2& status) = 0;
    virtual void setInformationText(std::u16string_view text, tStatus2& status) = 0;
    virtual u32 getInformationTextMaximumLength(tStatus2& status) = 0;

    virtual bool isSelfCalibrationSupported(tStatus2& status) = 0;
    // Drives the board's analog outputs through their whole range, whatever is wired to them.
    virtual void selfCalibrate(tStatus2& status) = 0;
    virtual u32 getCalibrationRecordValue(tStatus2& status) = 0;
    // The device uses the constants of its last external calibration again.
    virtual void restoreCalibration(tStatus2& status) = 0;
};

class iCalibrationTemperature : public nZVORB100::tInterface<iCalibrationTemperature, nZVORB100::tObject> {
  public:
    // The present temperature of the board, in degrees Celsius.
    virtual double getTemperature(tStatus2& status) = 0;
};

}

namespace nZVCAL110 {

class iCalibrationManager : public nZVORB100::tInterface<iCalibrationManager, nZVCAL100::iCalibrationManager> {
  public:
    // Binds the manager to its device, before anything else.
    virtual void initialize(const tDriverProxy& device, tStatus2& status) = 0;
    // The object that answers for the wanted interface, owned by the manager; null when there is none.
    virtual nZVORB100::tObject* queryInterface(const nZVORB100::tClass& wanted, tStatus2& status) = 0;
};

}

namespace nZVCAL100 {

class iCalibrationManagerBroker : public nZVORB100::tInterface<iCalibrationManagerBroker, nZVORB100::tObject> {
  public:
    // Returns null for a device that cannot be calibrated. The broker keeps the manager until it is released; the
    // newest manager is released first.
    virtual nZVCAL110::iCalibrationManager* createCalibrationManager(tStatus2& status) = 0;
    // Runs whatever the status holds.
    virtual void releaseCalibrationManager(tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVCAL100::iCalibrationManager);
DECLARE_IDENTITY(nZVCAL100::iCalibrationTemperature);
DECLARE_IDENTITY(nZVCAL110::iCalibrationManager);
DECLARE_IDENTITY(nZVCAL100::iCalibrationManagerBroker);

#pragma once
// What the calibration managers of all digitizers share: the task with which they measure, sessions, the EEPROM map and
// the logs. A family adds its constants and overrides the hooks.
//
//   constructed --setDriver--> taskCreated --acquireRuntime--> runtimeAcquired --reset of the device--> taskCreated
//
// Without its task the manager is in driverSet, and what needs the task gives kCalibrationManagerNotReady. The steps
// change the map in memory. Only a commit writes it: that of a session, or the end of a self-calibration.

#include "framework/broker/registered.h"
#include "framework/calibration/calibration_manager.h"
#include "framework/calibration/digitizer_calibration.h"
#include "framework/calibration/token_manager.h"
#include "framework/platform/timer.h"
#include "plugin/digitizer/calibration/cal_constants.h"
#include "plugin/digitizer/calibration/cal_logger.h"
#include "plugin/digitizer/eeprom/map_interface.h"
#include "plugin/digitizer/runtime/mega_primitive_interface.h"
#include "plugin/support/cached_array.h"

#include <cstdarg>

namespace nZVHSDE4QLR100 {
class iHSDDeviceExpert;
}

namespace nZVHSDC4QLR100 {

using nZVHSDR4QLR100::iEepromMap;
using nZVHSDR4QLR100::iMegaPrimitive;
using nZVHSDR4QLR100::tWaveformInfo;

// Labels of the map's areas.
constexpr std::string_view kSelfCalSection = "kSelfCal;", kExtCalSection = "kExtCal;";

enum class tSectionFailurePolicy : u32 {
    fail = 0, // a marginal result is an error; with the others it is a warning
    warn = 1,
    clear = 2, // the constants of a channel that failed go back to their defaults
    skip = 3,  // they go back to the stored ones
};

// Times are in seconds, on the axis of the record's start time, and values in volts.
struct tTriggerCrossing {
    double crossingTime = 0;
    double nearestTime = 0, nearestValue = 0; // of the sample next to the crossing
    double armTime = 0;                       // of the first sample that has reached the level
};

class tCalibrationManager
    : public tRegistered<tCalibrationManager, nZVCAL100::iCalibrationManager, nZVDSS4QLR100::iDriverRecipient,
                         nZVCAL100::iCalibrationTemperature, nZVCAL100::iDigitizerAdjustments> {
  public:
    tCalibrationManager();
    ~tCalibrationManager();

    // Raises kCalibrationManagerInUse the second time, kCalibrationManagerNotReady for a manager without constants.
    void setDriver(const tDriverProxy& driver, tStatus2& status) override;

    // Raises kCalibrationManagerInUse while a session is open. A session starts from the defaults of both calibrations.
    void openExternalSession(std::u16string_view password, u32& token, tStatus2& status) override;
    // This is for a manager that has checked a password of its own.
    void openSessionWithoutPassword(u32& token, tStatus2& status);
    // Raises kUnknownCloseAction for an unknown action, and the session stays open. On an error it is cancelled.
    void closeExternalSession(u32 action, u32& token, tStatus2& status) override;
    // Raises kWrongSessionToken unless the token is that of the open session.
    void validateSessionToken(u32 token, tStatus2& status) const;

    bool isSelfCalibrationSupported(tStatus2&) override { return true; }
    // Raises kCalibrationManagerInUse during a session.
    void selfCalibrate(tStatus2& status) override;
    void restoreCalibration(tStatus2& status) override;

    void selfCalibrateInSession(u32 token, tStatus2& status) override;
    void calAdjustRange(u32 token, std::u16string_view channels, double range, double stimulus,
                        tStatus2& status) override;
    void calAdjustOffsetRange(u32 token, std::u16string_view channels, double range, double stimulus,
                              tStatus2& status) override;
    void calAdjustCompensationAttenuator(u32 token, std::u16string_view channels, double range,
                                         tStatus2& status) override;
    void calAdjustSingleValue(u32 token, double value, tStatus2& status);
    void calAdjustChannelValue(u32 token, u32 channel, double value, tStatus2& status);
    void calAdjustChannelValues(u32 token, u32 channel, double first, double second, double extra, tStatus2& status);
    void calAdjustChannelValuesB(u32 token, u32 channel, double first, double second, double extra, tStatus2& status);
    void calAdjustWithData(u32 token, std::span<const double> data, tStatus2& status);
    // Resets the map in memory; the next commit writes it to the EEPROM.
    void resetEepromToNominal(tStatus2& status);

    // Raises kUnknownCalibrationArea for an unknown area.
    tFixedTime getLastCalibrationDate(u32 area, tStatus2& status) override;
    nZVHSDR4QLR100::tCalendarTime getCalibrationDateFields(u32 area, tStatus2& status);
    double getLastCalibrationTemperature(u32 area, tStatus2& status) override;
    // The recommended interval between external calibrations, in months.
    u32 getCalibrationRecordValue(tStatus2& status) override;
    // Password and text are stored at once, during a session too. Raises kExtCalChecksumInvalid or
    // kSelfCalChecksumInvalid while stored constants are damaged.
    void changePassword(std::u16string_view oldPassword, std::u16string_view newPassword, tStatus2& status) override;
    std::u16string getInformationText(tStatus2& status) override;
    void setInformationText(std::u16string_view text, tStatus2& status) override;
    u32 getInformationTextMaximumLength(tStatus2&) override { return kLongestText; }

    double getTemperature(tStatus2& status) override;

    // This is for a client that calls the steps of a family itself.
    void createCalibrationTask(tStatus2& status);
    void acquireRuntime(tStatus2& status);
    void destroyCalibrationTask(tStatus2& status);
    void setSectionFailurePolicy(tSectionFailurePolicy wanted, tStatus2& status);
    // Logs the failures of a step, applies the policy to the section of each channel that failed, and merges the
    // statuses into the caller's. They then hold success, or the caller's error. It runs whatever the status holds, but
    // does nothing unless there are more statuses than channels, and at least as many as sections.
    void reportStepStatus(std::span<const std::string_view> sections, std::span<tStatus2> channelStatuses,
                          tStatus2& stepStatus, tStatus2& status);

    void setTextLogEnabled(bool isEnabled, tStatus2& status);
    const std::string& getLogText() const { return textLog; }
    void logEepromMap(tStatus2& status);

  protected:
    enum class tState { constructed, driverSet, taskCreated, runtimeAcquired };
    static constexpr double kRecordTimeout = 10; // s

    // Each family supplies its constants here. The selector is the digitizer's kDeviceVariant.
    virtual std::optional<tCalConstants> createConstants(u32 /*clockSelector*/) const { return {}; }
    // The map's two checksums of factory data, and the one that covers the password.
    struct tFactoryChecksums {
        std::array<std::string_view, 2> all;
        std::string_view ofPassword;
    };
    virtual tFactoryChecksums getFactoryChecksums() const;
    // While the checksum of the stored password is invalid, the default one counts.
    virtual bool checkPassword(std::u16string_view password, tStatus2& status);

    // The hooks of a session, in their order.
    virtual void resetCalibrationAreas(tStatus2& status);
    virtual void onExternalSessionOpened(tStatus2&) {}
    virtual void doCalAdjustRange(std::u16string_view, double, double, tStatus2&) {}
    virtual void doCalAdjustOffsetRange(std::u16string_view, double, double, tStatus2&) {}
    virtual void doCalAdjustCompensationAttenuator(std::u16string_view, double, tStatus2&) {}
    virtual void doCalAdjustSingleValue(double, tStatus2&) {}
    virtual void doCalAdjustChannelValue(u32, double, tStatus2&) {}
    virtual void doCalAdjustChannelValues(u32, double, double, double, tStatus2&) {}
    virtual void doCalAdjustChannelValuesB(u32, double, double, double, tStatus2&) {}
    virtual void doCalAdjustWithData(std::span<const double>, tStatus2&) {}
    virtual void onEepromReset(tStatus2&) {}
    virtual void beforeExternalCommit(tStatus2&) {} // sets calibrationComplete
    // The hooks of a self-calibration.
    virtual void prepareSelfCalibration(tStatus2&) {}
    virtual void afterRuntimeAcquired(tStatus2&) {}
    virtual void runSelfCalibration(tStatus2&) {}
    // This hook runs in both kinds of calibration.
    virtual void onAreaComplete(u32 /*area*/, tStatus2&) {}
    // Puts the task's attributes back to values that it accepts; it also runs after a failure and after a cancel.
    virtual void beforeRuntimeReacquired(tStatus2&) {}

    // Raises kCalibrationManagerNotReady and returns false while there is no task. A map that could not be read after
    // its last use is read now.
    bool isReady(tStatus2& status);
    tState getState() const { return state; }
    tPlace ofChannel(u32 channel) const { return {tScope::channel, channelNames[channel]}; }
    // These checksums count as valid from now on, and the next commit writes those that were invalid.
    void acceptChecksums(std::initializer_list<std::string_view> names, tStatus2& status);
    // Raises kExternalCalibrationPartial when a session that was not complete meets an external calibration of another
    // revision.
    void updateEepromMapRevisions(u32 area, tStatus2& status);

    void commitTask(tStatus2& status);
    void restartTask(tStatus2& status);
    // Stops the task even if the status holds an error.
    void stopTask(tStatus2& status);
    // After a failure: uncommits the task, and runs `beforeRuntimeReacquired`.
    void restoreTask();
    // The pointer is valid until the task is changed or committed anew. Raises kNoMegaPrimitive and returns null before
    // `acquireRuntime`, and while the task is not committed.
    iMegaPrimitive* getMegaPrimitive(tStatus2& status);
    // Returns the mega primitive after giving it the current fetch attributes.
    iMegaPrimitive* prepareFetch(tStatus2& status);
    // Fetches a channel's samples of the last run into the buffer, which it sizes. Samples of 8 bytes are volts.
    tWaveformInfo acquireRecord(u32 channel, double timeout, u32 sampleCount, u32 sampleBytes, tCachedArray& buffer,
                                tStatus2& status);
    // Raises kNoTaskToRead without a temperature task.
    double measureTemperature(tStatus2& status);
    // Raises kNoTriggerCrossing when there is none in that direction. The index of the record is for the log.
    tTriggerCrossing findTriggerCrossing(double startTime, double samplePeriod, std::span<const double> volts,
                                         double level, double hysteresis, bool isRising, i32 recordIndex,
                                         tStatus2& status);

    // These write nothing while the status holds an error. The first two give the length of their line; one of more
    // than 2048 characters is dropped.
    [[gnu::format(printf, 3, 4)]] u32 logText(const tStatus2& status, const char* pattern, ...);
    [[gnu::format(printf, 3, 4)]] u32 logBanner(const tStatus2& status, const char* pattern, ...);
    void logHeading(std::string_view title, const tStatus2& status);
    // Writes the status to the log, even if it holds an error.
    void logStatus(const tStatus2& shown);

    u32 channelCount = 2;                     // a family's constructor may change it
    std::vector<std::u16string> channelNames; // "scopeCh0" and so on, then "TRIG"
    // These members exist from the state taskCreated on.
    std::optional<tCalConstants> calConstants;
    iEepromMap* eepromMap = nullptr;
    tAttrHandler channelAttrs;
    // These two are set from the state runtimeAcquired on.
    u32 codeCount = 0; // of the converter; 0 for one of 32 bits
    u32 bytesPerSample = 0;

    // A family may give the manager a task that reads the temperature, and bind a second handler.
    std::unique_ptr<nZVMEL200::tMeasurementTask> auxTask;
    tAttrHandler secondAttrs;

    bool calibrationComplete = false; // all external steps have run in this session
    bool failuresAreErrors = true;
    tCalLogger hwsLogger;
    std::string noteText;

  private:
    static constexpr u32 kLongestText = 4;

    enum class tMapState {
        asRead,
        stale,         // it may differ from the EEPROM
        resetToNominal // and not committed yet
    };
    struct tScopeTask {
        std::unique_ptr<nZVMEL200::tMeasurementTask> task;
        nZVHSDE4QLR100::iHSDDeviceExpert* deviceExpert = nullptr;
    };

    tScopeTask createScopeTask(tStatus2& status) const;
    void loadConstants(tStatus2& status);
    bool hasTask(tStatus2& status) const;
    iMegaPrimitive* askForMegaPrimitive(tStatus2& status);
    void resetDevice(tStatus2& status);
    void reloadMap(tStatus2& status);
    bool isReadyToStore(tStatus2& status);

    void openSession(std::optional<std::u16string_view> password, u32& token, tStatus2& status);
    template <class Adjust> void adjust(u32 token, tStatus2& status, Adjust hook);
    void completeArea(u32 area, tStatus2& status);
    void endCalibration(bool hasSucceeded, tStatus2& status);
    void storeText(std::string_view entry, std::u16string_view text, tStatus2& status);
    void handleFailedSection(std::string_view section, tStatus2& sectionStatus, tStatus2& status);

    bool isLogging(const tStatus2& status) const { return textLogEnabled && status.isNotFatal(); }
    u32 appendLine(const char* pattern, va_list values);

    tState state = tState::constructed;
    tTimer timer; // runs from the construction
    std::optional<tDriverProxy> device;
    std::u16string deviceName;
    tScopeTask scope;
    nZVHSDR4QLR100::tGroupedUSettings acquisitionSettings;
    tMapState mapState = tMapState::asRead;
    std::optional<nZVMSAI100::tToken> session;

    tSectionFailurePolicy policy = tSectionFailurePolicy::fail;
    i32 lastReportedCode = 0;
    bool textLogEnabled = false;
    std::string textLog;
};

}

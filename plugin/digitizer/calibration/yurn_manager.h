#pragma once
// The calibration manager of the first digitizer family: what its steps share. A subclass supplies the constants.

#include "plugin/digitizer/calibration/calibration_manager.h"
#include "plugin/digitizer/graph/attribute_ids.h"

namespace nZVHSDC4QLR100 {

// What selects an entry among those of one name. Bandwidth in Hz, impedance in ohms, range in volts from peak to peak.
struct tInputPath {
    double bandwidth;
    u32 channel;
    double impedance, range;

    // "ActualRange;" gives "ActualRange;Bandwidth=...;Channel=...;Impedance=...;Range=...;".
    std::string getEntryName(std::string_view baseName, tStatus2& status) const;
    friend bool operator==(const tInputPath&, const tInputPath&) = default;
};

// The value of kFilterEnable: the low-pass filter serves bandwidths up to 20 MHz.
u32 getFilterEnable(double bandwidth);

class tYurnCalibrationManager : public tRegisteredDerived<tYurnCalibrationManager, tCalibrationManager> {
  public:
    struct tAcquisition {
        u32 channelCount, firstChannel;
        double range, offset; // V
        double bandwidth, impedance;
        double time; // s
        tCoupling coupling;
        tTriggerType triggerType;
        tSlope slope = tSlope::rising; // these two unless the trigger is immediate
        double triggerLevel = 0;
    };
    struct tRecordTiming {
        u32 recordLength = 0;
        double sampleRate = 0;
    };

    // Switches the channels to their connectors and lets them settle.
    void _disconnectCalSource(tStatus2& status);
    // At the highest sample rate. -224100 for a channel that the device does not have.
    tRecordTiming _configureAcquisition(const tAcquisition& wanted, tStatus2& status);
    // By name or by number; an empty name is channel 0. -200444 and 0xFFFFFFFF when there is no such channel.
    u32 _channelIndex(std::u16string_view name, tStatus2& status) const;
    // The mean of a channel's samples of the last run, in codes of the converter. Gain and offset make volts of it.
    double _measureAverage(u32 sampleCount, u32 channel, tStatus2& status, double* gain = nullptr,
                           double* offset = nullptr);

  protected:
    static constexpr double highImpedance = 1e6, lowImpedance = 50; // ohms
    static constexpr const char* kDashedLine = "------------------------------------------------------------\n";

    void onExternalSessionOpened(tStatus2& status) override;
    void onEepromReset(tStatus2& status) override;
    // The sections whose steps have not run stay as they are stored. -200443 in the middle of a range adjustment.
    void beforeExternalCommit(tStatus2& status) override;
    void afterRuntimeAcquired(tStatus2& status) override;
    void beforeRuntimeReacquired(tStatus2& status) override;

    // The attributes that the steps of all subclasses set go back to their defaults, and the inputs to ground.
    void restoreCommonAttributes(tStatus2& status);
    // Gives the rate.
    double setMaximumSampleRate(tStatus2& status);
    // Enables the channel with this range around the offset, and with the bandwidth and the impedance.
    void configureChannel(const tInputPath& path, double offset, tCoupling coupling, tStatus2& status);
    // Rounded up to milliseconds; not after an error.
    static void waitSeconds(double seconds, const tStatus2& status);
    // Commits, lets the new settings settle, and starts.
    void settleAndRestart(double seconds, tStatus2& status);
    // Tells the logger of a trial in the search for a capacitance, whose record is in `sampleBuffer`.
    void logCapacitanceTrial(u32 channel, i32 bit, const tWaveformInfo& record, tStatus2& status);

    tCachedArray sampleBuffer;
    bool leftJustified = true; // samples lie in the high bits of their words
    double settlingTime = 2.0; // s

    // What has run in this session.
    bool vcxoAdjusted = false, rangeAdjustBegun = false, rangeAdjusted = false;
};

}

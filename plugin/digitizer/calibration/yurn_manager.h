#pragma once
// The calibration manager of the first digitizer family. A subclass supplies the constants. A client opens a session,
// calls `acquireRuntime`, runs the steps that it needs, and commits. The steps write these entries:
//
//   adjustVCXO                      10MhzVCXODac
//   adjustRange                     CalSourceCorrection, ExtMeasuredRefVoltage
//   calibrateOffsetDacRange         OffsetDacRange
//   calibrateRangeAndOffset         OffsetDac, ActualRange, ActualOffset; it reads the results of the two steps above
//   calibrateVaricap, matchVaricap  those that the client names
//   calibrateTriggerLevel           Trig; it reads ActualRange
//   calibrateTDC                    TDCMin, TDCMax
//   calibrateTriggerTimes           AnalogTrigTime, AnalogTrigTimeHystCorrection, AnalogTrigTimeNoTDCCorrection
//   calibrateImmediateTriggerTime   ImmediateTrigTimeInSamples or ImmediateJClkTrigTimeInSamples
//   calibrateOspTriggerTime         OspAnalogTrigTime; it builds on AnalogTrigTime
//
// Every step leaves the task stopped, and one that fails can be repeated in the same session. A list that is too short
// gives kCalibrationListTooShort.

#include "plugin/digitizer/calibration/calibration_manager.h"
#include "plugin/digitizer/calibration/successive_approximation.h"
#include "plugin/digitizer/calibration/two_points.h"
#include "plugin/digitizer/graph/attribute_ids.h"

#include <map>
#include <ranges>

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

    // A step takes one status for each channel, or for each trigger source: the channels, then "TRIG". A failure of one
    // of them alone goes to its status, and the step goes on with the others. The client passes them on to
    // `reportStepStatus`.
    using tStatuses = std::span<tStatus2>;
    using tValues = std::span<const double>;
    using tEntryNames = std::span<const std::string_view>; // one for each channel

    // A sine of the nominal frequency must be applied to channel 0.
    void adjustVCXO(double stimulusFrequency, double range, double offset, tStatus2& status);
    // This is called twice, with two voltages within 5 V at the channel. The second call measures the calibration
    // source. A voltage that was stated wrongly is corrected by another call.
    void adjustRange(std::u16string_view channelName, double reference, tStatus2& status);

    // Measures the codes of the offset DAC that move a reading through the converter's span. The last range counts. A
    // DAC is inverted when the reading rises with its code.
    void calibrateOffsetDacRange(u32 sampleCount, tValues ranges, double bandwidth, double impedance,
                                 double previousImpedance, bool isInverted, tStatuses channelStatuses,
                                 tStatus2& status);
    struct tRangePlan {
        struct tRanges {
            tValues ranges, sourceLevels; // V; a level for each range
        };
        tValues bandwidths, impedances;
        double previousImpedance;
        tRanges ofHighImpedance, ofLowImpedance;
        tValues dacSteps;                // for each index of a range: the loop gain of the search, with its sign
        double lowImpedanceSourceFactor; // the part of the source's level that reaches such an input
    };
    // Gives the seconds that the searches of the offset DAC took.
    double calibrateRangeAndOffset(const tRangePlan& plan, tStatuses channelStatuses, tStatus2& status);

    // Trims the attenuated path, with a square wave of that amplitude.
    void calibrateVaricap(double range, double amplitude, double bandwidth, tEntryNames entryNames, tStatus2& status);
    // Trims the unattenuated path: on the search range a channel has to load the test tone as it does on the reference
    // range.
    void matchVaricap(double searchRange, double referenceRange, double neighbourRange, tEntryNames entryNames,
                      tStatus2& status);

    // Each list has three levels of the calibration source. It is grounded for the first, which gives the mid code.
    void calibrateTriggerLevel(tValues channelLevels, tValues triggerLevels, tStatuses sourceStatuses,
                               tStatus2& status);
    void calibrateTDC(double range, tStatus2& status);
    // Raises kNeedsTwoChannels unless the device has two channels.
    void calibrateTriggerTimes(double amplitude, tStatuses sourceStatuses, tStatus2& status);
    enum class tImmediateMode : u32 { immediate, jClk };
    void calibrateImmediateTriggerTime(tImmediateMode mode, tStatus2& status);
    // Does nothing on a device without onboard signal processing.
    void calibrateOspTriggerTime(double bandwidth, double impedance, double range, u32 firstChannel, u32 channels,
                                 tStatus2& status);

    // The parts of these steps. Lists with an entry for each channel are indexed by the channel's number.
    struct tMeasurement {
        auto getChannels() const { return std::views::iota(firstChannel, firstChannel + channelCount); }
        tInputPath getPath(u32 channel) const { return {bandwidth, channel, impedance, range}; }

        u32 sampleCount;
        double range, bandwidth, impedance;
        u32 firstChannel, channelCount;
    };
    // Finds the code at which the input reads zero, and the mean that remains. A level of 0 grounds the input. It
    // measures nothing if the converter's number of codes is not known.
    void _findOffsetDacMid(const tMeasurement& measurement, double sourceLevel, double dacStep,
                           std::span<double> residuals, std::span<u32> dacCodes, tStatuses channelStatuses,
                           tStatus2& status);
    // Finds and stores that code. Raises kCalibrationDividesByZero if the converter's number of codes is not known.
    void _calibrateOffsetDac(const tMeasurement& measurement, double dacStep, std::span<double> residuals,
                             tStatuses channelStatuses, tStatus2& status);
    // The source puts its level times the factor on the input.
    void _measureActualRangeAndOffset(const tMeasurement& measurement, double sourceLevel, double sourceFactor,
                                      tValues residuals, tStatuses channelStatuses, tStatus2& status);

    struct tTriggerSearch {
        std::u16string_view source;
        tSlope slope;
        tEdgeTriggerCondition threshold;
        tHsdCalSignalWaveform waveform;
        double level; // V
        u32 bits;
        double range, offset; // of every channel, V
    };
    // The code of the trigger DAC at which the threshold passes the level.
    u32 _searchTriggerLevelDac(const tTriggerSearch& search, tStatus2& status);

    enum class tTriggerTimeKind : u32 { analog, hysteresis, noTdc };
    void _calibrateTriggerTime(tTriggerTimeKind kind, std::span<const u32> sources, double amplitude,
                               tStatuses sourceStatuses, tStatus2& status);
    // Seconds from the trigger to the first sample of channel 0 that has risen to 0 V, as the mean of the records.
    // Raises kNoTriggerCrossing for a record that does not reach some codes on both sides of 0 V.
    double _measureDataVsTriggerDelay(u32 sampleCount, u32 recordCount, tStatus2& status);

    // Switches the channels to their connectors and lets them settle.
    void _disconnectCalSource(tStatus2& status);
    // Configures the acquisition at the highest sample rate. Raises kNoSuchCalibrationChannel for a channel that the
    // device does not have.
    tRecordTiming _configureAcquisition(const tAcquisition& wanted, tStatus2& status);
    // Finds a channel by name or by number; an empty name is channel 0. Raises kUnknownCalibrationChannel and returns
    // 0xFFFFFFFF when there is no such channel.
    u32 _channelIndex(std::u16string_view name, tStatus2& status) const;
    // The mean of a channel's samples of the last run, in codes of the converter. Gain and offset convert it to volts.
    double _measureAverage(u32 sampleCount, u32 channel, tStatus2& status, double* gain = nullptr,
                           double* offset = nullptr);

  protected:
    static constexpr double highImpedance = 1e6, lowImpedance = 50;                                              // ohms
    static constexpr double kLongRecordTimeout = 25, kImpedanceSwitchTime = 1.0, kCapacitanceSettlingTime = 0.2; // s
    static constexpr std::u16string_view kInternalOscillator = u"QXMClk/Internal10MHzOsc";
    static constexpr double kInternalOscillatorRate = 1e7; // Hz
    static constexpr const char* kDashedLine = "------------------------------------------------------------\n";

    void onExternalSessionOpened(tStatus2& status) override;
    void onEepromReset(tStatus2& status) override;
    // The sections whose steps have not run stay as they are stored. Raises kRangeAdjustmentUnfinished in the middle of
    // a range adjustment.
    void beforeExternalCommit(tStatus2& status) override;
    void afterRuntimeAcquired(tStatus2& status) override;
    void beforeRuntimeReacquired(tStatus2& status) override;

    // The attributes that the steps of all subclasses set go back to their defaults, and the inputs to ground.
    void restoreCommonAttributes(tStatus2& status);
    // Returns the rate that was set.
    double setMaximumSampleRate(tStatus2& status);
    // Enables the channel with this range around the offset, and with the bandwidth and the impedance.
    void configureChannel(const tInputPath& path, double offset, std::optional<tCoupling> coupling, tStatus2& status);
    // Enables the channel with these limits, and with the cutoff of its filter in place of a bandwidth.
    struct tInput {
        double minimum, maximum, cutoff, impedance;
        tCoupling coupling = tCoupling::dc;
    };
    void configureInput(u32 channel, const tInput& input, tStatus2& status);
    void setLimits(u32 channel, double minimum, double maximum, tStatus2& status);
    // Configures the record at the highest sample rate, and returns that rate.
    double configureImmediateRecord(u32 sampleCount, tStatus2& status);
    // The time is rounded up to milliseconds. There is no wait after an error.
    static void waitSeconds(double seconds, const tStatus2& status);
    // Commits, lets the new settings settle, and starts.
    void settleAndRestart(double seconds, tStatus2& status);
    // Restarts like settleAndRestart, then fetches and stops. It stops after an error too.
    template <class Fetch> void runAcquisition(double seconds, tStatus2& status, Fetch fetch) {
        settleAndRestart(seconds, status);
        guarded(status, fetch);
        stopTask(status);
    }
    // Does one such run, and fetches one record.
    tWaveformInfo acquireSettled(double seconds, u32 channel, u32 sampleCount, u32 sampleBytes, tCachedArray& buffer,
                                 tStatus2& status);

    // Begins the step that trims the attenuators: records of the square wave's tail behind its falling edge. Raises
    // kUnsupportedSamples for a rate that is not positive.
    tRecordTiming beginCapacitanceStep(double triggerLevel, tStatus2& status);
    // One trial of that step, with a code that has been set. Its error is the amplitude of the tail, in units of the
    // samples.
    tTrial measureTail(u32 channel, u32 code, i32 bit, const tRecordTiming& timing, double timeConstant,
                       tStatus2& status);
    // Raises kAttenuatorNotCompensated unless the best trial has a smaller tail than that, and has measured it: a
    // clipped or dead record has none.
    void checkCompensation(u32 channel, const tApproximation& search, double largestTail, tStatus2& status);
    // Reports a trial in the search for a capacitance to the logger, with the record in `sampleBuffer`.
    void logCapacitanceTrial(u32 channel, i32 bit, const tWaveformInfo& record, tStatus2& status);

    tCachedArray sampleBuffer;
    bool leftJustified = true; // samples lie in the high bits of their words
    double settlingTime = 2.0; // s

    // What has run in this session.
    bool vcxoAdjusted = false, rangeAdjustBegun = false, rangeAdjusted = false;

  private:
    using tSettings = std::span<const tAttributeSetting>;
    // A result that is an error or a warning, as the policy for failed sections says.
    struct tMarginalResult {
        i32 error, warning;
        const char *errorLine, *warningLine;
    };

    // Runs the body of a step, then stops the task and applies the resets, also after an error.
    template <class Body> void runStep(tSettings resets, tStatus2& status, Body body) {
        if (!isReady(status)) return;
        guarded(status, body);
        finishStep(resets, status);
    }
    void finishStep(tSettings resets, tStatus2& status);
    void applyToAllChannels(tSettings table, tStatus2& status);
    static void requireEntries(std::size_t count, std::size_t needed, tStatus2& status,
                               std::source_location where = std::source_location::current());
    void checkChannels(const tMeasurement& measurement, tStatus2& status) const;
    void reportMarginal(const tMarginalResult& result, bool isError, u32 channel, tStatus2& status,
                        std::source_location where = std::source_location::current());
    // Whether the reading is within two codes of the converter's positive end.
    bool isSaturated(double reading) const { return reading >= codeCount / 2 - 2; }
    // By how much a sample changes from one code of the converter to the next.
    double getCodeWeight(tStatus2& status);
    // Selects the DC source, and gives its coerced level.
    double setSourceLevel(double level, tStatus2& status);
    // Does one run, and returns a mean for each channel. The logger's sub-steps are the label and the channel.
    std::vector<double> measureChannels(const tMeasurement& measurement, double seconds, const std::string& label,
                                        tStatuses channelStatuses, tStatus2& status);

    double measureFrequencyError(u32 code, const std::string& subStep, tStatus2& status);
    double measureStimulus(u32 channel, double volts, tStatus2& status);
    void measureCalSource(u32 channel, const tTwoPoints& stated, tStatus2& status);

    void storeOffsetDacRange(u32 channel, double range, double first, double second, bool isInverted, tStatus2& status);
    double calibrateRange(const tMeasurement& measurement, double sourceLevel, double sourceFactor, double dacStep,
                          tStatuses channelStatuses, tStatus2& status);
    struct tSourceReading {
        double volts, mean;
    };
    void storeActualRange(const tInputPath& path, const tSourceReading& positive, const tSourceReading& negative,
                          double residual, tStatus2& status);
    void checkOffsetReach(const tInputPath& path, tStatus2& status);

    void trimVaricap(u32 channel, double range, const tRecordTiming& timing, std::string_view entry, tStatus2& status);
    void matchChannel(u32 channel, double searchRange, std::string_view entry, tStatus2& status);

    void calibrateThreshold(u32 source, tSlope slope, tEdgeTriggerCondition threshold, tValues levels,
                            tStatus2& status);
    bool hasTriggered(tStatus2& status);
    std::pair<u32, u32> measureTdcSpan(tStatus2& status);

    struct tEdgeMeasurement;
    tEdgeMeasurement configureEdge(tTriggerTimeKind kind, tSlope slope, double amplitude, double maximumRate,
                                   tStatus2& status);
    std::optional<double> measureEdgeDelay(const tEdgeMeasurement& edge, u32 position, tStatus2& status);
    void storeEdgeDelay(const tEdgeMeasurement& edge, u32 source, double delay, tStatus2& status);
    // The samples of the last record that was fetched in volts.
    tValues getVolts(const tWaveformInfo& record) const;

    tCachedArray secondBuffer;
    std::map<u32, tPointPair> references; // of this session, by channel
};

}

#pragma once
// A simulated digitizer of the first family. Its records follow from its setup and from hidden constants, which a
// calibration has to find.

#include "plugin/digitizer/calibration/yurn_manager.h"

using namespace nZVHSDC4QLR100;
using namespace nZVHSDR4QLR100;

// The inputs of 50 ohms have only the first range, which has no attenuator.
constexpr double kFamilyRanges[]{1.0, 10.0}, kFamilyBandwidths[]{2e7, 5e7};
constexpr u32 kTrigSource = 2;

struct tFamilyModel {
    u32 resolution = 8, sampleBits = 8;
    bool isLeftJustified = true;
    double maximumRate = 1e8;
    u32 channelCount = 2;
    bool hasProcessing = true;
    u32 longestRecord = 20'000; // a fetch gives no more samples than these
};

struct tHiddenConstants {
    struct tChannel {
        double span;               // the actual range over the nominal one
        double zeroCode, dacRange; // of the offset DAC
        double rangeScale;         // of the source at 50 ohms
        double varicapCode, matchingCode;
        double dacPolarity = 1; // 1 when the reading falls as the code rises
    };
    struct tSource {
        double midCode, dacRange;
        double delay; // s
    };

    double getActualRange(const tInputPath& path) const;
    double getZeroCode(const tInputPath& path) const;
    // The hidden constants of a source for one slope and threshold.
    tSource getSource(u32 source, tSlope slope, tEdgeTriggerCondition threshold) const;
    static double ofEdge(double time, tSlope slope) { return slope == tSlope::rising ? time : -0.75 * time; }

    tChannel channels[2]{{1.08, 2052.3, 790, 1.02, 21, 1500}, {1.12, 2001.6, 825, 0.97, 9, 2731}};
    tSource sources[3]{{125.4, 205, 7e-9}, {133.6, 222, 7e-9}, {120.5, 190, -12e-9}};
    double noise = 1;                               // codes from peak to peak
    double sourceScale = 1.008, frequencyScale = 1; // errors of the calibration source
    double squareHeight = 4.0, toneAmplitude = 3.0; // V
    double vcxoCode = 156.3;                        // at which the sine has its nominal frequency
    double hysteresisDelay = 3e-9, noTdcDelay = 48e-9, processingDelay = 130e-9;
    u32 lowestTdc = 37, highestTdc = 1012;
    double immediateSamples = 7;
    bool reportsGain = true;
};

// What a compile makes of the attributes and of the stored constants.
struct tFamilySetup {
    struct tChannel {
        bool isEnabled, isDcCoupled;
        tInputPath path;
        u32 offsetDacCode, varicapCode;
        double storedRange, storedOffset; // V; the offset includes the centre of the limits
    };

    std::vector<tChannel> channels;
    double rate;
    u32 recordLength, recordCount, pretriggerSamples, vcxoCode;

    tHsdCalSignalWaveform waveform;
    double sourceLevel, sourceFrequency;

    tTriggerType triggerType;
    u32 triggerSource;
    tSlope slope;
    tEdgeTriggerCondition threshold;
    double triggerLevel, triggerDelay;
    std::optional<u32> triggerDacCode; // of that threshold, when the user has set it
    bool hasHysteresis, usesTdc, isProcessed, isLockedToTone;
    double storedDelay; // the sum of the corrections that apply
};

class tFamilyDigitizer {
  public:
    static constexpr i32 kInjected = -12345;
    static inline tFamilyDigitizer* current = nullptr; // the one that experts and supervisors serve

    tFamilyDigitizer() { current = this; }
    ~tFamilyDigitizer() { current = nullptr; }

    void commit(tStatus2& status);
    void start();
    void stop() { isRunning = false; }
    void setTriggerDac(tEdgeTriggerCondition threshold, u32 code);
    u32 countRecords() const;
    u32 getTdcValue(u32 record, tStatus2& status) const;
    tWaveformInfo fetch(u32 channel, double timeout, const tGroupedFetchRecord& wanted, std::span<u8> target,
                        tStatus2& status);

    tFamilyModel model;
    tHiddenConstants hidden;
    // The signals at the connectors; the sine is at the first one.
    double externalVolts = 0, sineAmplitude = 0, sineFrequency = 1e7;

    tFamilySetup compiled{}, setup{}; // a commit takes the first
    bool isRunning = false;
    std::optional<u32> requestsUntilFailure; // commits and fetches

  private:
    void failIfDue(tStatus2& status);
    double getDcLevel() const;
    double getSquareHeight() const { return setup.sourceLevel != 0 ? setup.sourceLevel : hidden.squareHeight; }
    double getThreshold(u32 code) const;
    double getTriggerPeriod() const;
    double getStartTime(const tGroupedFetchRecord& wanted) const;
    std::function<double(double time)> getSignal(u32 channel);
    std::function<double(double time)> getEdge(u32 channel) const;
    double getRandom() { return (random = random * 1664525 + 1013904223) * 0x1p-32; }

    u64 startCounter = 0;
    bool hasDacTriggered = false;
    u32 random = 1;
};

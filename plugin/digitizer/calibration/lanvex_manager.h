#pragma once
// The calibration manager of the lab board's oscilloscope. A self-calibration nulls the offsets. A session also adjusts
// the input ranges, the gain of the offset DAC and the trim capacitors of the attenuators.

#include "plugin/digitizer/calibration/yurn_manager.h"

namespace nZVHSDC4QLR100 {

class tLanvexCalibrationManager : public tRegisteredDerived<tLanvexCalibrationManager, tYurnCalibrationManager> {
  public:
    tLanvexCalibrationManager() { settlingTime = 0.8; }

    u32 getCalibrationRecordValue(tStatus2& status) override;

    // Switches to the connectors and reports the statuses, as `reportStepStatus` takes them, for the sections of the
    // channels' gains and offsets. Raises kReferenceOutOfRange for a range other than 10 V.
    void _calibrateFrontConnectorGainOffset(double range, std::span<tStatus2> channelStatuses, tStatus2& status);

  protected:
    using tChannels = std::span<const u32>;

    std::optional<tCalConstants> createConstants(u32 clockSelector) const override {
        return getLanvexCalConstants(clockSelector);
    }
    tFactoryChecksums getFactoryChecksums() const override;

    void resetCalibrationAreas(tStatus2& status) override;
    void onExternalSessionOpened(tStatus2& status) override;
    void doCalAdjustRange(std::u16string_view channelText, double range, double stimulus, tStatus2& status) override;
    void doCalAdjustOffsetRange(std::u16string_view channelText, double range, double stimulus,
                                tStatus2& status) override;
    void doCalAdjustCompensationAttenuator(std::u16string_view channelText, double range, tStatus2& status) override;
    void onEepromReset(tStatus2& status) override;
    // Computes all constants from the points that count now, which may be refused. Raises kRangeAdjustmentUnfinished
    // for an adjustment that lacks a point.
    void beforeExternalCommit(tStatus2& status) override;
    void runSelfCalibration(tStatus2& status) override;
    void beforeRuntimeReacquired(tStatus2& status) override { restoreCommonAttributes(status); }

  private:
    // The part of the nominal value below which the offset DAC or the input counts as dead.
    static constexpr double kLeastOffsetDacResponse = 0.25;
    // Several ranges share one entry for the gain of the offset DAC, which counts the codes across this one of them.
    static double getOffsetReferenceRange(double range);

    // The search for the code of the offset DAC at which the input reads zero.
    struct tZeroSearch {
        u32 sampleCount;
        double range, bandwidth, impedance;
        bool isExternal; // else the inputs are grounded
        std::array<u32, 2> startCodes;
    };
    struct tZero {
        u32 code = 0;
        double residual = 0; // the mean at that code, in codes of the converter
    };
    struct tSearchedChannel;

    std::vector<u32> parseChannels(std::u16string_view text, tStatus2& status) const;
    void mergeChannelStatuses(tStatuses channelStatuses, tStatus2& status);

    // One result for each channel of the device.
    std::vector<tZero> _searchOffsetDacZero(const tZeroSearch& search, tChannels channels, tStatuses channelStatuses,
                                            tStatus2& status);
    void checkStartReadings(tSearchedChannel& channel, const tZeroSearch& search);
    void giveUp(tSearchedChannel& channel);
    void applyNextSetting(tSearchedChannel& channel, u32 iteration);
    void measureSetting(tSearchedChannel& channel, u32 iteration, u32 sampleCount, double threshold);
    void takeBestSetting(tSearchedChannel& channel);

    void calibrateOffsets(tChannels channels, tStatuses channelStatuses, tStatus2& status);
    void storeOffsets(const tInputPath& measured, const tZero& zero, tStatus2& status);

    // The points that were stated for each path in this session. The path that was adjusted last comes last.
    class tAdjustments {
      public:
        tPointPair& of(const tInputPath& path);
        auto begin() { return list.begin(); }
        auto end() { return list.end(); }
        void clear() { list.clear(); }

      private:
        std::vector<std::pair<tInputPath, tPointPair>> list;
    };

    void _adjustRange(tChannels channels, double range, double stimulus, tStatuses channelStatuses, tStatus2& status);
    void _calibrateSoftwareGain(tChannels channels, tInputPath path, double stimulus, tStatuses channelStatuses,
                                tStatus2& status);
    void addRangePoint(const tInputPath& path, const tCalibrationPoint& point, tStatus2& status);
    void storeRange(const tInputPath& path, const tTwoPoints& points, tStatus2& status);
    void _calibrateOffsetDacGain(tChannels channels, double range, double stimulus, tStatuses channelStatuses,
                                 tStatus2& status);
    void addOffsetDacPoint(const tInputPath& path, const tCalibrationPoint& point, tStatus2& status);
    void storeOffsetDacGain(const tInputPath& path, const tTwoPoints& points, tStatus2& status);

    void _calibrateTrimCapacitors(tChannels channels, double range, tStatus2& status);
    void trimChannel(u32 channel, double range, const tRecordTiming& timing, tStatus2& status);

    tAdjustments gainMeasurements, offsetDacMeasurements;
};

}

// The delays of the reference trigger, in periods of the board clock: the user's, the pipeline's and the comparator's.

#include "plugin/digitizer/builders/builder.h"
#include "plugin/digitizer/builders/conversions.h"
#include "plugin/digitizer/builders/groups.h"
#include "plugin/digitizer/builders/trigger_sources.h"
#include "plugin/digitizer/eeprom/map_interface.h"

namespace nZVHSDE4QLR100 {
namespace {

using namespace nZVHSDR4QLR100;

constexpr double kMostPeriods = 0x1p64;

struct tGavrikUserTriggerDelaySettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<double> delay = reads(kReferenceTriggerDelay), clockPeriod = reads(attributes.clockPeriod);

    void compute(tStatus2& status) override {
        const double seconds = delay.getDesiredValue(status), period = clockPeriod.getValue(status);
        if (std::isnan(seconds) || seconds / period > kMostPeriods || seconds / period < 0.0)
            raise(status, kValueNotAllowed, refusal(delay, seconds).atLeast(0.0));
        k.acquisition.userTriggerDelay = toSampleCount(seconds, period, status);
    }
};

struct tGavrikPipelineRefTriggerDelaySettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<double> boardRate = reads(attributes.boardClockRate), clockPeriod = reads(attributes.clockPeriod);
    tLinks mode = waitsFor(attributes.onboardProcessingMode);
    tReads<u32> variant = reads(kDeviceVariant), multiplier = reads(kClockMultiplier);
    tReads<u32> ospTriggerActive = reads(attributes.ospTriggerActive);
    tReads<double> processingDelay = reads(attributes.processingDelay);

    void compute(tStatus2& status) override {
        k.acquisition.pipelineReferenceDelay = {};
        if (variant.getValue(status) == 0) return;
        const double stages = readCapability(capabilities.maxTimebaseRate, status) == 65e6 ? 11.0 : 0.0;
        double seconds = stages / (multiplier.getValue(status) * boardRate.getValue(status));
        // A trigger on processed samples is as late as they are.
        if (!ospTriggerActive.getValue(status)) seconds += processingDelay.getValue(status);
        const double period = clockPeriod.getValue(status);
        if (seconds / period > kMostPeriods || seconds / period < -2147483648.0) raise(status, kDigitizerInternal);
        k.acquisition.pipelineReferenceDelay = toSampleCount(seconds, period, status);
    }
};

// The samples are delayed until a late trigger has caught up with them.
struct tGavrikCalibratedTriggerDelaySettingsBuilder : tBuilder {
    using tBuilder::tBuilder;
    tReads<tTriggerType> type = reads(kReferenceTriggerType);
    tCoerces<u32> depth = coerces(kTriggerDelayDepth);
    tReads<u32> largestDepth = reads(kMaximumTriggerDelayDepth), granule = reads(kTriggerDelayGranule);
    tLinks record = waitsFor(attributes.memoryGroupNode, attributes.preTriggerCount);
    tReads<double> boardRate = reads(attributes.boardClockRate), clockPeriod = reads(attributes.clockPeriod);
    tLinks source = waitsFor(attributes.sampleSizeNode, attributes.analogTriggerSourceCode);
    tReads<u32> ospRequest = reads(attributes.ospTimingEngineRequest);
    tLinks mode = waitsFor(attributes.onboardProcessingMode);
    tReads<u32> ospTriggerMode = reads(attributes.ospTriggerMode),
                ospTriggerEnable = reads(attributes.ospTriggerEnable);

    // Of an analog trigger, in seconds.
    virtual double computeCalibratedDelay(tStatus2& status) const = 0;

    void compute(tStatus2& status) override {
        const tTriggerType inForce = type.getValue(status);
        const bool isAnalog = inForce == tTriggerType::analogEdge || inForce == tTriggerType::analogWindow;
        const double seconds = isAnalog ? computeCalibratedDelay(status) : inForce == kAlternateTrigger ? -2e-7 : 0.0;
        const double period = clockPeriod.getValue(status), periods = seconds / period;
        if (periods > kMostPeriods || periods < -2147483646.0) raise(status, kDigitizerInternal);
        k.acquisition.calibratedTriggerDelay = toSampleCount(seconds, period, status);
        k.acquisition.triggerDelayOspRequest = ospRequest.getValue(status);

        u64 needed = 0;
        if (const u64 step = granule.getDefaultValue(); periods > 0.0 && step != 0)
            needed = (ceilToU32(boardRate.getValue(status) * (periods * period) * 1.5) / step + 1) * step;
        if (needed > depth.getDefaultValue())
            depth.setValue(static_cast<u32>(std::min<u64>(needed, std::numeric_limits<u32>::max())), status);
        else
            depth.restoreDefault(status);
        if (depth.getValue(status) > largestDepth.getValue(status)) raise(status, kTriggerDelayTooDeep);
    }
};

struct tYurnCalibratedTriggerDelaySettingsBuilder final : tGavrikCalibratedTriggerDelaySettingsBuilder {
    using tGavrikCalibratedTriggerDelaySettingsBuilder::tGavrikCalibratedTriggerDelaySettingsBuilder;
    tReads<tSlope> slope = reads(kReferenceTriggerAnalogSlope);
    tReads<double> hysteresis = reads(kReferenceTriggerAnalogHysteresis);
    tReads<u32> tdcCorrection = reads(attributes.tdcCorrectionActive);
    tReads<u32> sourceIndex = reads(attributes.analogTriggerSourceIndex), variant = reads(kDeviceVariant);
    tReads<u32> ospTriggerActive = reads(attributes.ospTriggerActive), resampling = reads(kResamplingEnable);

    double computeCalibratedDelay(tStatus2& status) const override {
        const bool onSamples = ospTriggerEnable.getValue(status) != 0;
        if (onSamples && !ospTriggerMode.getValue(status)) return 0.0;
        const bool onProcessedSamples = onSamples && ospTriggerActive.getValue(status);
        double seconds = getFixedDelay(onProcessedSamples, status);
        if (onProcessedSamples) return seconds + eeprom.getF32Value("OspAnalogTrigTime;", status);

        const bool isWindow = type.getValue(status) == tTriggerType::analogWindow;
        const u32 index = sourceIndex.getValue(status);
        const std::string input = channelKeyPart(index, status, index >= attributes.getChannelCount());
        const std::string edge =
            edgeKeyPart(static_cast<i32>(isWindow ? tSlope::rising : slope.getValue(status)), status);
        seconds += eeprom.getF32Value("AnalogTrigTime;" + input + edge, status);
        if (!tdcCorrection.getValue(status))
            seconds += eeprom.getF32Value("AnalogTrigTimeNoTDCCorrection;" + edge, status);
        if (isWindow || hysteresis.getValue(status) > 0.0)
            seconds += eeprom.getF32Value("AnalogTrigTimeHystCorrection;" + edge, status);
        return seconds;
    }

    double getFixedDelay(bool onProcessedSamples, tStatus2& status) const {
        u32 cycles = readCapability(
            onProcessedSamples ? capabilities.ospTriggerDelayCycles : capabilities.triggerDelayCycles, status);
        if (onProcessedSamples && resampling.getValue(status))
            cycles += readCapability(capabilities.extraTriggerDelayCycles, status);
        if (variant.getValue(status) != 0) cycles -= 14;
        const double rate = boardRate.getValue(status);
        return rate == 0.0 ? 0.0 : static_cast<i32>(cycles) / rate;
    }
};

}

void addUserTriggerDelayBuilder(tWiring& wiring) { wiring.add<tGavrikUserTriggerDelaySettingsBuilder>(); }
void addPipelineTriggerDelayBuilder(tWiring& wiring) { wiring.add<tGavrikPipelineRefTriggerDelaySettingsBuilder>(); }
void addCalibratedTriggerDelayBuilder(tWiring& wiring) { wiring.add<tYurnCalibratedTriggerDelaySettingsBuilder>(); }

}

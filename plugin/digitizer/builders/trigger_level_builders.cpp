// The thresholds of an analog reference trigger, as codes of the comparators' DACs or as sample codes.

#include "plugin/digitizer/builders/builder.h"
#include "plugin/digitizer/builders/groups.h"
#include "plugin/digitizer/builders/input_range.h"
#include "plugin/digitizer/builders/trigger_levels.h"
#include "plugin/digitizer/eeprom/map_interface.h"

namespace nZVHSDE4QLR100 {
namespace {

using namespace nZVHSDR4QLR100;
using enum tEdgeTriggerCondition;

// Publishes the scale of the input that the trigger watches.
struct tYurnTriggerRangeAndOffsetSettingsBuilder final : tBuilder {
    struct tChannel {
        tReads<double> range, calibratedRange, offset, calibratedOffset;
        tReads<u32> isProcessed;
        tReads<double> attenuation, gain, processedOffset;
    };

    using tBuilder::tBuilder;
    std::vector<tChannel> channels = readChannels();
    tWrites<double> range = writes(attributes.triggerSourceRange),
                    calibratedRange = writes(attributes.triggerSourceCalibratedRange);
    tWrites<double> offset = writes(attributes.triggerSourceOffset),
                    calibratedOffset = writes(attributes.triggerSourceCalibratedOffset);
    tWrites<u32> isNominal = writes(attributes.triggerSourceScaleSelect);
    tWrites<double> attenuation = writes(attributes.triggerSourceAttenuation);
    tReads<tCoupling> coupling = reads(kReferenceTriggerWindowCoupling);
    tReads<u32> sourceIndex = reads(attributes.analogTriggerSourceIndex);
    tReads<u32> onSamples = reads(attributes.ospTriggerEnable), onProcessedData = reads(attributes.ospTriggerActive);

    std::vector<tChannel> readChannels() {
        std::vector<tChannel> list;
        for (u32 i = 0; i < attributes.getChannelCount(); ++i) {
            tChannelBlock& channel = attributes.channel(i);
            list.push_back({reads(channel.selectedRange), reads(channel.calibratedRange),
                            reads(channel.requestedOffset), reads(channel.calibratedOffset),
                            reads(channel[kChannelProcessingEnable]), reads(channel[kAttenuation]),
                            reads(channel[kOnboardGain]), reads(channel.processedOffset)});
        }
        return list;
    }

    void compute(tStatus2& status) override {
        const u32 index = sourceIndex.getValue(status);
        const tChannel* source = index < channels.size() ? &channels[index] : nullptr;
        const double factor = source ? source->attenuation.getValue(status) : 1.0;
        const double fixedRange = source ? 0.0 : readCapability(capabilities.fixedTriggerRange, status);
        range.setValue(source ? source->range.getValue(status) * factor : fixedRange, status);
        calibratedRange.setValue(source ? source->calibratedRange.getValue(status) : fixedRange, status);
        isNominal.setValue(source ? source->isProcessed.getValue(status) : 0, status);
        attenuation.setValue(factor, status);

        const tCoupling inForce = coupling.getValue(status);
        const bool seesOffset = source && inForce != tCoupling::ac && inForce != tCoupling{10075};
        // The offset of samples has passed the onboard gain, and that of processed data the down-converter, too.
        const double gain = seesOffset && onSamples.getValue(status) ? source->gain.getValue(status) : 1.0;
        offset.setValue(!seesOffset                        ? 0.0
                        : onProcessedData.getValue(status) ? source->processedOffset.getValue(status)
                                                           : source->offset.getValue(status) * gain,
                        status);
        calibratedOffset.setValue(seesOffset ? source->calibratedOffset.getValue(status) * gain : 0.0, status);
    }
};

struct tGavrikAnalogTriggerModeSettingsBuilder : tBuilder {
    using tBuilder::tBuilder;
    tReads<tTriggerType> type = reads(kReferenceTriggerType);
    tCoerces<tEdgeTriggerCondition> condition = coerces(kEdgeTriggerCondition);
    tReads<tWindowTriggerCondition1> windowCondition = reads(kReferenceTriggerWindowCondition);
    tReads<u32> slopeCode = reads(attributes.triggerSlopeCode);
    tCoerces<double> hysteresisWidth = coerces(kReferenceTriggerAnalogHysteresis);

    void selectEdgeMode(tStatus2& status) {
        const auto select = [&](u32 mode, tEdgeTriggerCondition actual) {
            k.trigger.analogTriggerModeCode = mode;
            condition.setValue(actual, status);
        };
        if (hysteresisWidth.getDesiredValue(status) > 0.0)
            return select(nAnalogTriggerMode::kSetHysteresis, hysteresis);
        const auto bySlope = slopeCode.getValue(status) != nTriggerSlope::kFalling ? highThreshold : lowThreshold;
        switch (condition.isUserSet() ? condition.getDesiredValue(status) : bySlope) {
        case highThreshold: return select(nAnalogTriggerMode::kHighThreshold, highThreshold);
        case lowThreshold: return select(nAnalogTriggerMode::kLowThreshold, lowThreshold);
        case hysteresis: return select(nAnalogTriggerMode::kDefaultHysteresis, lowThreshold);
        }
        raise(status, kUnknownEdgeCondition, report());
    }

    void selectWindowMode(tStatus2& status) {
        using enum tWindowTriggerCondition1;
        constexpr tCodeRow<tWindowTriggerCondition1> kModes[]{{entering, nAnalogTriggerMode::kEnteringWindow},
                                                              {leaving, nAnalogTriggerMode::kLeavingWindow}};
        if (const auto mode = lookUp(windowCondition, kModes, status)) k.trigger.analogTriggerModeCode = *mode;
    }

    void compute(tStatus2& status) override {
        if (type.getValue(status) == tTriggerType::analogEdge) selectEdgeMode(status);
        if (type.getValue(status) == tTriggerType::analogWindow) selectWindowMode(status);
    }
};

struct tYurnTriggerLevelsAndModeSettingsBuilder final : tGavrikAnalogTriggerModeSettingsBuilder {
    using tGavrikAnalogTriggerModeSettingsBuilder::tGavrikAnalogTriggerModeSettingsBuilder;
    tReads<double> range = reads(attributes.triggerSourceRange), offset = reads(attributes.triggerSourceOffset);
    tReads<double> calibratedRange = reads(attributes.triggerSourceCalibratedRange);
    tReads<double> calibratedOffset = reads(attributes.triggerSourceCalibratedOffset);
    tReads<u32> sourceIndex = reads(attributes.analogTriggerSourceIndex),
                onSamples = reads(attributes.ospTriggerEnable);
    tReads<u32> isNominal = reads(attributes.triggerSourceScaleSelect);
    tLinks attenuation = waitsFor(attributes.triggerSourceAttenuation);
    tReads<u32> ofMagnitude = reads(attributes.ospMagnitudeMode);
    tCoerces<double> level = coerces(kReferenceTriggerAnalogLevel);
    tCoerces<double> top = coerces(kReferenceTriggerWindowTop), bottom = coerces(kReferenceTriggerWindowBottom);
    tCoerces<u32> highCode = coerces(kHighThresholdDacCode), lowCode = coerces(kLowThresholdDacCode);

    bool isWindow(tStatus2& status) const { return type.getValue(status) == tTriggerType::analogWindow; }

    tThresholds checkWindow(tTriggerLimits limits, tStatus2& status) const {
        const tThresholds window{bottom.getValue(status), top.getValue(status)};
        const auto refuse = [&](const tCoerces<double>& end) {
            raise(status, kTriggerWindowOutsideRange,
                  refusal(end, end.getValue(status)).atMost(limits.upper).atLeast(limits.lower));
        };
        if (limits.isAbove(window.high)) refuse(top);
        if (limits.isBelow(window.low)) refuse(bottom);
        // As requested, since a DAC's step may carry an end that lies at the far limit past it.
        if (limits.isBelow(top.getDesiredValue(status))) refuse(top);
        if (limits.isAbove(bottom.getDesiredValue(status))) refuse(bottom);
        return window;
    }

    tThresholds checkEdge(tTriggerLimits limits, tStatus2& status) const {
        const double volts = level.getValue(status), width = hysteresisWidth.getDesiredValue(status);
        const bool isRising = slopeCode.getValue(status) != nTriggerSlope::kFalling;
        if (width == 0.0) {
            if (limits.isAbove(volts) || limits.isBelow(volts))
                raise(status, kTriggerLevelOutsideRange,
                      refusal(level, volts).atMost(limits.upper).atLeast(limits.lower));
            const double fraction = readCapability(capabilities.defaultHysteresisFraction, status);
            return placeThresholdsWithin(limits, volts, (limits.upper - limits.lower) * fraction, isRising);
        }
        if (!(width > 0.0)) raise(status, kValueNotAllowed, refusal(hysteresisWidth, width).atLeast(0.0));
        const tThresholds placed = placeThresholds(volts, width, isRising);
        if (isRising && limits.isAbove(volts))
            raise(status, kTriggerLevelOutsideRange, refusal(level, volts).atMost(limits.upper));
        if (isRising && limits.isBelow(placed.low))
            raise(status, kRisingHysteresisTooLarge, refusal(hysteresisWidth, width).atMost(volts - limits.lower));
        if (!isRising && limits.isBelow(volts))
            raise(status, kTriggerLevelOutsideRange,
                  refusal(level, level.getDesiredValue(status)).atLeast(limits.lower));
        if (!isRising && limits.isAbove(placed.high))
            raise(status, kFallingHysteresisTooLarge,
                  refusal(hysteresisWidth, width)
                      .atMost(limits.upper - volts)
                      .conflicting(kReferenceTriggerAnalogLevel, volts));
        return placed;
    }

    // A channel's samples end at its window, which is not centered on its limits when the offset DAC is clamped.
    tTriggerLimits getLimits(tStatus2& status) const {
        const bool isMagnitude = ofMagnitude.getValue(status) != 0;
        const auto nominal = computeTriggerLimits(range.getValue(status), offset.getValue(status), isMagnitude);
        if (isMagnitude || sourceIndex.getValue(status) >= attributes.getChannelCount() || !hasHardware())
            return nominal;
        const tInputLimits window = computeWindow(calibratedRange.getValue(status), calibratedOffset.getValue(status),
                                                  readCapability(capabilities.maxSampleCode, status));
        return {std::max(nominal.lower, window.lower), std::min(nominal.upper, window.upper)};
    }

    tThresholds checkTriggerLevels(tStatus2& status) const {
        const tTriggerLimits limits = getLimits(status);
        return isWindow(status) ? checkWindow(limits, status) : checkEdge(limits, status);
    }

    // The level that the code reaches goes back into the attribute that asked for it.
    u32 computeDacCode(tEdgeTriggerCondition threshold, double volts, tStatus2& status) const {
        const bool isHigh = threshold == highThreshold,
                   isRising = slopeCode.getValue(status) != nTriggerSlope::kFalling;
        const bool isInverted =
            readCapability(isHigh ? capabilities.useCodeBFor10469 : capabilities.useCodeAFor10470, status);
        const u32 largestCode = readCapability(capabilities.triggerCodeA, status);
        // The comparator that a plain edge does not use is set to the end of its range.
        if (!isWindow(status) && condition.getValue(status) == (isHigh ? lowThreshold : highThreshold))
            return isHigh == isInverted ? readCapability(capabilities.triggerCodeB, status) : largestCode;

        const u32 index = sourceIndex.getValue(status);
        const auto keyOf = [&](u32 dac) {
            return "Trig;" + channelKeyPart(index, status, index == attributes.getChannelCount()) +
                   dacKeyPart(dac, status) +
                   edgeKeyPart(static_cast<i32>(isRising ? tSlope::rising : tSlope::falling), status) +
                   thresholdKeyPart(static_cast<i32>(threshold), status);
        };
        const double codeSpan = eeprom.getF32Value(keyOf(1), status), levelSpan = calibratedRange.getValue(status);
        const u32 midCode = eeprom.getU32Value(keyOf(0), status);
        const auto setting =
            computeDacCodeForLevel(volts, {calibratedOffset.getValue(status), levelSpan, midCode, codeSpan,
                                           static_cast<i32>(largestCode), isInverted, codeSpan * 0.5 + midCode});
        if (levelSpan == 0.0 || !setting || !std::isfinite(setting->actualLevel)) {
            raise(status, kNoThresholdDacCode, report());
            return 0;
        }
        const auto limits = computeTriggerLimits(range.getValue(status), offset.getValue(status), false);
        const double reached =
            isHigh ? std::min(setting->actualLevel, limits.upper) : std::max(setting->actualLevel, limits.lower);
        if (isWindow(status))
            (isHigh ? top : bottom).setValue(reached, status);
        else if (isHigh == isRising)
            level.setValue(reached, status);
        return setting->code;
    }

    u32 computeOspCode(double volts, tStatus2& status) const {
        const bool nominal = isNominal.getValue(status) != 0;
        return computeSampleCode(volts, (nominal ? range : calibratedRange).getValue(status),
                                 (nominal ? offset : calibratedOffset).getValue(status),
                                 readCapability(capabilities.maxSampleCode, status), ofMagnitude.getValue(status));
    }

    void setThreshold(tEdgeTriggerCondition threshold, double volts, const tCoerces<u32>& code, u32& field,
                      tStatus2& status) {
        if (status.isFatal()) return;
        field = code.isUserSet()             ? code.getValue(status)
                : onSamples.getValue(status) ? computeOspCode(volts, status)
                                             : computeDacCode(threshold, volts, status);
        code.setValue(field, status);
    }

    void compute(tStatus2& status) override {
        tGavrikAnalogTriggerModeSettingsBuilder::compute(status);
        for (const auto* volts : {&level, &top, &bottom}) volts->setValue(volts->getDesiredValue(status), status);
        if (type.getValue(status) != tTriggerType::analogEdge && !isWindow(status)) return;
        const tThresholds thresholds = checkTriggerLevels(status);
        setThreshold(lowThreshold, thresholds.low, lowCode, k.trigger.lowThresholdDacCode, status);
        setThreshold(highThreshold, thresholds.high, highCode, k.trigger.highThresholdDacCode, status);
        checkTriggerLevels(status); // of the levels that were reached
    }
};

}

void addTriggerLevelBuilders(tWiring& wiring) {
    wiring.add<tYurnTriggerRangeAndOffsetSettingsBuilder>();
    wiring.add<tYurnTriggerLevelsAndModeSettingsBuilder>();
}

}

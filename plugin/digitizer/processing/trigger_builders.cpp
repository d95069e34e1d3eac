// The builders of the reference trigger that is detected on the processed samples instead of in the analog circuit.

#include "plugin/digitizer/builders/conversions.h"
#include "plugin/digitizer/processing/osp_builder.h"

namespace nZVHSDE4QLR100 {
namespace {

struct tOspTriggerBuilderBase : tOspBuilder {
    using tOspBuilder::tOspBuilder;
    tTriggerReferences& words = osp.words.trigger;
    tReads<tTrigDectorLocation> location = reads(kTriggerDetectorLocation);

    bool isOnProcessedData(tStatus2& status) const {
        return location.getValue(status) == tTrigDectorLocation::processedData;
    }
};

struct tGavrikOspEnableAndModeTriggerBuilder final : tOspTriggerBuilderBase {
    using tOspTriggerBuilderBase::tOspTriggerBuilderBase;
    using tSource = tTriggerSettings::tTrigSource;

    tReads<tTriggerType> type = reads(kReferenceTriggerType);
    tReads<u32> inUse = reads(attributes.ospInUse), ddcCount = reads(kDdcCount);
    tReads<tDataProcessingMode> mode = reads(kDataProcessingMode);
    tReads<u32> features = reads(kOspFeatureFlags), auxiliary = reads(osp.referenceTriggerAuxNode);
    tWrites<tSource> source = writes(words.source);
    tCoerces<u32> forLevels = coerces(attributes.ospTriggerEnable), forType = coerces(attributes.ospTriggerOverride);
    tWrites<u32> isActive = writes(attributes.ospTriggerActive);
    tCoerces<u32> forDelay = coerces(attributes.ospTriggerMode);
    tWrites<u32> finalWord = writes(words.word48);

    void compute(tStatus2& status) override {
        const tTriggerType kind = type.getValue(status);
        const u32 flags = features.getValue(status);
        const bool isRequested =
            isOnProcessedData(status) && kind != tTriggerType::none && kind != tTriggerType::immediate;
        const bool hasData = isRequested && inUse.getValue(status);
        const bool isUsed = hasData && (flags != 0 || mode.getValue(status) == tDataProcessingMode::complex);
        const bool followsAuxiliary = !hasData && kind == tTriggerType::digitalEdge && (flags & kDigitalTriggerFeature);

        finalWord.setValue(!followsAuxiliary || auxiliary.getValue(status) == 0, status);
        isActive.setValue(isUsed, status);
        if (isRequested && !isUsed) refuseLocation(hasData, status);
        if (isUsed && ddcCount.getValue(status) != 1) raise(status, kProcessingNotSupported, report());
        source.setValue(isUsed ? tSource::processedData : tSource::none, status);
        for (const tCoerces<u32>* node : {&forLevels, &forType, &forDelay})
            if (isUsed)
                node->setValue(1, status);
            else
                node->restoreDefault(status);
    }

    void refuseLocation(bool isModeTheCause, tStatus2& status) const {
        tBuilderReport conflict = refusal(location, location.getDesiredValue(status))
                                      .item(tReportKey::allowedValues, tTrigDectorLocation::analogCircuit)
                                      .offending(kReferenceTriggerType, type.getDesiredValue(status));
        if (isModeTheCause)
            conflict.offending(kDataProcessingMode, mode.getDesiredValue(status))
                .item(tReportKey::allowedValues, tDataProcessingMode::complex);
        raise(status, kProcessingConflict, conflict);
    }
};

struct tGavrikOspTriggerBuilder final : tOspTriggerBuilderBase {
    using tOspTriggerBuilderBase::tOspTriggerBuilderBase;
    using tMode = tTriggerSettings::tAnalogTrigMode;
    using tChannel = tTriggerSettings::tSourceChannel;

    tLinks rate = waitsFor(kIQRate);
    tReads<tTriggerType> type = reads(kReferenceTriggerType);
    tLinks use = waitsFor(kOspFeatureFlags, attributes.ospInUse);
    tReads<u32> slope = reads(attributes.triggerSlopeCode), sourceIndex = reads(attributes.analogTriggerSourceIndex);
    tReads<tText> sourceName = reads(kReferenceTriggerAnalogSource);
    tReads<u32> isActive = reads(attributes.ospTriggerActive);
    tReads<u32> highCode = reads(kHighThresholdDacCode), lowCode = reads(kLowThresholdDacCode);
    tReads<u32> isMixed = reads(osp.ospMixerInUse), isMagnitude = reads(attributes.ospMagnitudeMode);
    tReads<u32> variant = reads(kDeviceVariant);
    tWrites<u32> firstLevel = writes(words.firstLevel), secondLevel = writes(words.secondLevel);
    tWrites<tMode> mode = writes(words.mode);
    tWrites<tChannel> sourceChannel = writes(words.sourceChannel);
    tWrites<u32> slopeWord = writes(words.slope);

    void compute(tStatus2& status) override {
        if (!isActive.getValue(status)) return;
        const tTriggerType kind = type.getValue(status);
        checkListed(type, kind, {tTriggerType::analogEdge, tTriggerType::none, tTriggerType::immediate}, status);
        if (kind == tTriggerType::analogEdge) mode.setValue(tMode::edge, status);
        slopeWord.setValue(slope.getValue(status), status);
        if (sourceIndex.getValue(status) != 0)
            raise(status, kProcessingOnFirstChannel, report().naming(sourceName.getAttributeID()));
        sourceChannel.setValue(isOnProcessedData(status) ? tChannel::processedData : tChannel::input, status);
        firstLevel.setValue(toLevel(highCode, status), status);
        secondLevel.setValue(toLevel(lowCode, status), status);
    }

    u32 toLevel(const tReads<u32>& code, tStatus2& status) const {
        return computeTriggerLevelWord(code.getValue(status), isMixed.getValue(status), isMagnitude.getValue(status),
                                       variant.getValue(status));
    }
};

struct tGavrikOspBurstAndMagnitudeTriggerBuilder final : tOspTriggerBuilderBase {
    using tOspTriggerBuilderBase::tOspTriggerBuilderBase;
    static constexpr double kLongestBurst = 1048576.0; // IQ samples

    tReads<double> burst = reads(kBurstTriggerTime), iqRate = reads(kIQRate);
    tReads<tDataProcessingMode> mode = reads(kDataProcessingMode);
    tReads<u32> features = reads(kOspFeatureFlags), inUse = reads(attributes.ospInUse);
    tReads<u32> isActive = reads(attributes.ospTriggerActive);
    tWrites<u32> burstOn = writes(words.burstEnabled), burstWord = writes(words.burstWord);
    tWrites<u32> burstLength = writes(words.burstLength);
    tWrites<u32> magnitudeA = writes(words.magnitudeA), magnitudeB = writes(words.magnitudeB);
    tWrites<u32> magnitudeC = writes(words.magnitudeC);
    tCoerces<u32> isMagnitude = coerces(attributes.ospMagnitudeMode);

    void compute(tStatus2& status) override {
        const double seconds = burst.getValue(status), rate = iqRate.getValue(status);
        isMagnitude.restoreDefault(status);
        if (!isActive.getValue(status)) {
            if (seconds != 0.0) raise(status, kValueNotAllowed, refusal(burst, seconds).atMost(0.0));
            return;
        }
        if (const double longest = kLongestBurst / rate; !(seconds >= 0.0 && seconds <= longest))
            raise(status, kValueNotAllowed, refusal(burst, seconds).atMost(longest).atLeast(0.0));
        burstOn.setValue(seconds != 0.0, status);
        burstWord.setValue(1, status);
        burstLength.setValue(static_cast<u32>(truncateTo<i32>(std::ceil(rate * seconds))), status);

        const bool usesMagnitude = mode.getValue(status) == tDataProcessingMode::complex && isOnProcessedData(status) &&
                                   inUse.getValue(status);
        isMagnitude.setValue(usesMagnitude, status);
        magnitudeA.setValue(usesMagnitude, status);
        magnitudeB.setValue(usesMagnitude, status);
        magnitudeC.setValue(usesMagnitude && (features.getValue(status) & kThirdMagnitudeFeature), status);
    }
};

}

void wireOspTrigger(tWiring& wiring, tOspNodes& nodes) {
    wiring.add<tGavrikOspEnableAndModeTriggerBuilder>(nodes);
    wiring.add<tGavrikOspTriggerBuilder>(nodes);
    wiring.add<tGavrikOspBurstAndMagnitudeTriggerBuilder>(nodes);
}

}

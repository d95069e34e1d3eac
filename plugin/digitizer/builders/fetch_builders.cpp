// What a fetch takes from the digitizer's memory, in which data type, and how its codes become volts.

#include "plugin/digitizer/builders/conversions.h"
#include "plugin/digitizer/builders/general_builders.h"
#include "plugin/digitizer/builders/groups.h"
#include "plugin/settings/fields/digitizer/requests.h"

namespace nZVHSDE4QLR100 {
namespace {

using namespace nZVHSDR4QLR100;

using nZVHSDR4QLR100::signedSampleCount;
using nZVHSDR4QLR100::tDataType;

struct tGavrikMaxNumSamplesPerFetchBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<u32> most = reads(kMaximumSamplesPerFetch);

    void compute(tStatus2& status) override {
        constexpr u32 kFewest = 4096;
        const u32 requested = u.fetch.maxSamplesPerFetch = most.getDesiredValue(status);
        if (requested < kFewest) raise(status, kValueNotAllowed, refusal(most, requested).atLeast(kFewest));
    }
};

struct tGavrikUseRecordPointerBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<tFetchRecordMode> mode = reads(kFetchRecordMode);

    void compute(tStatus2& status) override {
        constexpr tCodeRow<tFetchRecordMode> kModes[]{{tFetchRecordMode{0}, 0}, {tFetchRecordMode::recordPointer, 1}};
        if (const auto code = lookUp(mode, kModes, status, kDigitizerInternal)) u.fetch.useRecordPointer = *code;
    }
};

struct tGavrikReadInterleavedIQBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tCoerces<u32> interleaved = coerces(kFetchInterleavedIQ);
    tReads<u32> ospInUse = reads(attributes.ospInUse);
    tReads<tDataProcessingMode> mode = reads(kDataProcessingMode);

    void compute(tStatus2& status) override {
        const bool isComplex = mode.getValue(status) == tDataProcessingMode::complex && ospInUse.getValue(status);
        interleaved.setValue(isComplex ? interleaved.getDesiredValue(status) : 0, status);
    }
};

struct tGavrikFetchTuningBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<tWaitMode> waitMode = reads(kReadWaitMode);
    tReads<double> sleepTime = reads(kReadSleepTime);
    tReads<u32> isDirect = reads(kFetchDirectTransfer), alignment = reads(kFetchBufferAlignment);

    void compute(tStatus2& status) override {
        constexpr tCodeRow<tWaitMode> kModes[]{{tWaitMode::block, nFetchWaitMode::kWholeTransfer},
                                               {tWaitMode::poll, nFetchWaitMode::kPoll},
                                               {tWaitMode::yield, nFetchWaitMode::kYield},
                                               {tWaitMode::sleep, nFetchWaitMode::kSleep}};
        constexpr double kLongestSleep = 1e-5;
        u.fetch.fetchTuningWordB = alignment.getValue(status);
        u.fetch.fetchTuningWordA = isDirect.getValue(status);
        if (const auto code = lookUp(waitMode, kModes, status, kDigitizerInternal)) u.fetch.waitModeCode = *code;
        const double seconds = sleepTime.getValue(status);
        if (!(seconds >= 0.0 && seconds <= kLongestSleep))
            return raise(status, kValueNotAllowed, refusal(sleepTime, seconds).atMost(kLongestSleep).atLeast(0.0));
        u.fetch.waitDelayNanoseconds = saturateToU32(seconds * 1e9);
    }
};

// The carrier has only three of the positions that a fetch can count from.
struct tUSB4471FetchExemptionsBuilder final : tBuilder {
    explicit tUSB4471FetchExemptionsBuilder(const tWiring& wiring)
        : tBuilder(wiring), positions(wiring, attributes[kFetchRelativeTo],
                                      {tReadRelativeTo::firstPretriggerSample, tReadRelativeTo::referenceTrigger,
                                       tReadRelativeTo::currentReadPosition}) {}

    void compute(tStatus2&) override {}

    tGavrikConstrainedValueBuilder<tReadRelativeTo> positions;
};

struct tGavrikScalingFactorsBuilder final : tChannelBuilder {
    using tChannelBuilder::tChannelBuilder;
    tReads<tDataType> rawType = reads(attributes.rawSampleDataType), readType = reads(attributes.readSampleDataType);
    tReads<u32> resolution = reads(attributes.effectiveResolutionBits);
    tReads<double> calibratedRange = reads(channel.calibratedRange), calibratedOffset = reads(channel.calibratedOffset);
    tReads<double> nominalRange = reads(channel.selectedRange), processedOffset = reads(channel.processedOffset);
    tReads<u32> isProcessed = reads(kChannelProcessingEnable);
    tReads<double> onboardGain = reads(kOnboardGain), attenuation = reads(kAttenuation);
    tReads<double> scalingDivisor = reads(kScalingDivisor), scalingOffset = reads(kScalingOffset);
    tReads<tDataJustification> justification = reads(attributes[kSampleJustification]);

    void compute(tStatus2& status) override {
        const double divisor = scalingDivisor.getValue(status);
        if (divisor == 0.0 || !std::isfinite(divisor))
            return raise(status, kValueNotAllowed, refusal(scalingDivisor, divisor));

        // Doubles are scaled as they are converted from the raw samples; integers are left to the reader.
        const tDataType& read = readType.getValue(status);
        const bool readsVolts = read.code == tDataType::kF64 || read.code == tDataType::kComplexF64;
        u32 bits = 8 * (readsVolts ? rawType.getValue(status) : read).getComponentSize(status);
        if (justification.getDesiredValue(status) != tDataJustification::left)
            bits = std::min(bits, resolution.getValue(status));

        // Onboard processing has applied the calibration already.
        const bool isNominal = isProcessed.getValue(status) != 0;
        const double range =
            isNominal ? nominalRange.getValue(status) * attenuation.getValue(status) : calibratedRange.getValue(status);
        const double offset = isNominal ? processedOffset.getValue(status)
                                        : calibratedOffset.getValue(status) * onboardGain.getValue(status);
        uChannel.scaleGain = std::ldexp(range / divisor, -static_cast<int>(bits));
        uChannel.scaleOffset = offset / divisor + scalingOffset.getValue(status);
        uChannel.readScaleGain = readsVolts ? 1.0 : uChannel.scaleGain;
        uChannel.readScaleOffset = readsVolts ? 0.0 : uChannel.scaleOffset;
    }
};

struct tGavrikGenericScalingBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<tDataJustification> justification = reads(kSampleJustification);
    tReads<tDataTransferActiveTransferMode> mechanism = reads(kFetchTransferMechanism);
    tReads<u32> transferValue = reads(kFetchTransferValue);

    void compute(tStatus2& status) override {
        u.fetch.genericTransferModeFlag = mechanism.getDesiredValue(status) == tDataTransferActiveTransferMode::dma;
        u.fetch.genericTransferValue = transferValue.getDesiredValue(status);
        u.fetch.genericJustificationFlag = justification.getDesiredValue(status) == tDataJustification::left;
    }
};

struct tGavrikNumSamplesAndComponentsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<i32> samples = reads(kFetchSampleCount);
    tWrites<i32> components = writes(kFetchComponentCount);
    tWrites<u32> componentCount = writes(attributes.fetchComponentCount),
                 sampleCount = writes(attributes.fetchSampleCount);

    void compute(tStatus2& status) override {
        u.fetch.fetchSampleCountA = u.fetch.fetchSampleCountB = static_cast<u32>(samples.getValue(status));
        u.fetch.fetchComponentCountA = u.fetch.fetchComponentCountB = 1;
        components.setValue(1, status);
        componentCount.setValue(1, status);
        sampleCount.setValue(u.fetch.fetchSampleCountA, status);
    }
};

struct tGavrikActualValuesBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<u32> pretrigger = reads(attributes.preTriggerCount), posttrigger = reads(attributes.postTriggerCount);
    tReads<double> sampleRate = reads(attributes.actualSampleRate);

    void compute(tStatus2& status) override {
        u.fetch.recordLength = pretrigger.getValue(status) + posttrigger.getValue(status);
        const double rate = sampleRate.getValue(status);
        if (!(rate > 0.0)) return raise(status, kDigitizerInternal);
        u.fetch.samplePeriod = 1.0 / rate;
    }
};

struct tGavrikDataTypeBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<u32> sampleBytes = reads(attributes.sampleSizeNode), resolution = reads(kDigitizerResolution);
    tReads<tHsdReadDataType> requestedType = reads(kFetchDataType);
    tReads<u32> sampleCount = reads(attributes.fetchSampleCount), components = reads(attributes.dataComponents);
    tWrites<tDataType> rawType = writes(attributes.rawSampleDataType), readType = writes(attributes.readSampleDataType);
    tWrites<u32> effectiveResolution = writes(attributes.effectiveResolutionBits);

    // The code of a real type is its size.
    static bool isRealType(u32 code) { return code == 1 || code == 2 || code == 4 || code == 8; }

    void compute(tStatus2& status) override {
        const u32 bytes = sampleBytes.getValue(status);
        if (!isRealType(bytes)) return raise(status, kFetchDataTypeNotSupported);
        const tHsdReadDataType requested = requestedType.getValue(status);
        const tDataType read(requested == tHsdReadDataType::asStored ? bytes
                                                                     : std::max(static_cast<u32>(requested), 1u));
        const bool readsIQ = read.isComplex() && components.getValue(status) == 2 && (bytes == 2 || bytes == 4);
        const tDataType raw(!readsIQ ? bytes : bytes == 2 ? tDataType::kComplexI8 : tDataType::kComplexI16);
        rawType.setValue(u.fetch.rawDataType = raw, status);
        if (!readsIQ && !isRealType(read.code)) return raise(status, kFetchDataTypeNotSupported, report());
        readType.setValue(u.fetch.readDataType = read, status);

        u.fetch.fetchBytes = read.getSampleSize(status) * sampleCount.getValue(status);
        u.fetch.rawResolutionBits = std::min(8 * raw.getSampleSize(status), resolution.getValue(status));
        u.fetch.readResolutionBits = std::min(8 * read.getSampleSize(status), u.fetch.rawResolutionBits);
        effectiveResolution.setValue(u.fetch.rawResolutionBits, status);
    }
};

struct tGavrikRecordsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<u32> firstRecord = reads(kFetchFirstRecord);
    tReads<i32> recordCount = reads(kFetchRecordCount);
    tReads<u32> acquired = reads(attributes.acquiredRecordCount), isUnbounded = reads(kRecordBoundSwitch);

    void compute(tStatus2& status) override {
        constexpr i32 kAllThatRemain = -1;
        constexpr u32 kEndless = 0xFFFFFFFF;
        const i32 count = recordCount.getDesiredValue(status);
        u.fetch.recordCount = static_cast<u32>(count);
        if (const u32 unbounded = isUnbounded.getValue(status)) {
            u.fetch.firstRecord = 0;
            if (count == kAllThatRemain)
                raise(status, kValueNotAllowed, refusal(isUnbounded, unbounded).offending(kFetchRecordCount, count));
            return;
        }
        const u32 total = acquired.getValue(status), first = u.fetch.firstRecord = firstRecord.getDesiredValue(status);
        if (total != kEndless && first >= total)
            raise(status, kFirstRecordTooHigh, refusal(firstRecord, first).atLeast(0u).atMost(total - 1));
        if (count == kAllThatRemain) u.fetch.recordCount = total - first;
        if (first + u.fetch.recordCount > total)
            raise(status, kValueNotAllowed, refusal(firstRecord, first).offending(kFetchRecordCount, count));
    }
};

struct tGavrikRelativeToBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<tReadRelativeTo> position = reads(kFetchRelativeTo);

    void compute(tStatus2& status) override {
        using enum tReadRelativeTo;
        constexpr tCodeRow<tReadRelativeTo> kPositions[]{{firstSample, 0},
                                                         {firstPretriggerSample, 3},
                                                         {referenceTrigger, 2},
                                                         {mostRecentSample, 4},
                                                         {currentReadPosition, 1}};
        if (const auto code = lookUp(position, kPositions, status)) u.fetch.relativeToCode = *code;
    }
};

}

void wireFetch(tWiring& wiring) {
    wiring.add<tGavrikMaxNumSamplesPerFetchBuilder>();
    wiring.add<tGavrikUseRecordPointerBuilder>();
    wiring.add<tGavrikReadInterleavedIQBuilder>();
    wiring.add<tGavrikFetchTuningBuilder>();
    wiring.add<tUSB4471FetchExemptionsBuilder>();
    for (u32 channel = 0; channel < wiring.attributes.getChannelCount(); ++channel)
        wiring.add<tGavrikScalingFactorsBuilder>(channel);
    wiring.add<tGavrikGenericScalingBuilder>();
    wiring.add<tGavrikNumSamplesAndComponentsBuilder>();
    wiring.add<tGavrikActualValuesBuilder>();
    wiring.add<tGavrikDataTypeBuilder>();
    wiring.add<tGavrikRecordsBuilder>();
    addCopy(wiring, kFetchOffset, wiring.u.fetch.fetchOffset,
            [](i32 samples) { return signedSampleCount::of(samples); });
    wiring.add<tGavrikRelativeToBuilder>();
    addFetchStrategyBuilder(wiring);
}

}

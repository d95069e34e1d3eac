// How samples lie in the onboard memory: their size, the one record, and the interleaving of channels.

#include "plugin/digitizer/builders/builder.h"
#include "plugin/digitizer/builders/groups.h"

namespace nZVHSDE4QLR100 {
namespace {

constexpr bool isSampleSize(u32 bits) { return bits == 8 || bits == 16 || bits == 32; }

struct tGavrikSampleSizeSettingsBuilder : tBuilder {
    using tBuilder::tBuilder;
    tCoerces<u32> size = coerces(kSampleSize);
    tReads<u32> components = reads(attributes.dataComponents);
    tWrites<u32> bytes = writes(attributes.sampleSizeNode);

    virtual void checkSampleSize(tStatus2& status) {
        if (!size.isUserSet()) size.restoreDefault(status);
        checkListed(size, size.getValue(status), readCapability(capabilities.supportedSampleSizes, status), status);
    }

    void compute(tStatus2& status) override {
        checkSampleSize(status);
        const u32 requested = size.getDesiredValue(status), count = components.getValue(status);
        if (!isSampleSize(requested))
            raise(status, kDigitizerInternal);
        else if (requested != 32)
            k.acquisition.sampleSizeCode = requested == 16;
        k.acquisition.transferSampleBytes = k.memory.sampleBytes = size.getValue(status) / 8;
        k.acquisition.ospSampleBytesCopy = readCapability(capabilities.bytesPerSampleCopy, status) * count;
        k.device.ospSampleBytes = readCapability(capabilities.bytesPerSample, status) * count;
        bytes.setValue(k.memory.sampleBytes, status);
    }
};

// Processed samples are real or complex, and each kind has sizes of its own.
struct tGavrikOspSampleSizeSettingsBuilder final : tGavrikSampleSizeSettingsBuilder {
    using tGavrikSampleSizeSettingsBuilder::tGavrikSampleSizeSettingsBuilder;
    tReads<u32> ospInUse = reads(attributes.ospInUse);

    void checkSampleSize(tStatus2& status) override {
        if (!ospInUse.getValue(status)) return tGavrikSampleSizeSettingsBuilder::checkSampleSize(status);
        const u32 count = components.getValue(status);
        if (!size.isUserSet() && count == 1) size.restoreDefault(status);
        if (!size.isUserSet() && count != 1)
            size.setValue(readCapability(capabilities.bytesPerSample, status) * count * 8, status);
        const u32 bits = size.getValue(status);
        if (count != 1 && count != 2) return raise(status, kValueNotAllowed, refusal(size, bits));
        const auto& sizes = count == 1 ? capabilities.realSampleSizes : capabilities.complexSampleSizes;
        checkListed(size, bits, readCapability(sizes, status), status);
    }
};

// The carrier takes one record, and each channel has an equal share of the memory.
struct tUSB4471MemNumRecordsSettingsBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<u32> memory = reads(kOnboardMemorySamples);
    tCoerces<u32> actualRecords = coerces(kActualRecordCount), actualLength = coerces(kActualRecordLength);
    tLinks options = waitsFor(kOption6207, kOption8551);
    tReads<u32> records = reads(kRecordCount);
    tReads<u64> length = reads(kSamplesPerChannel);
    tReads<u32> sampleBytes = reads(attributes.sampleSizeNode);
    tLinks clocks = waitsFor(attributes.memoryGroupNode, attributes.actualSampleRate, attributes.boardClockRate);
    tReads<u32> pretrigger = reads(attributes.preTriggerCount), posttrigger = reads(attributes.postTriggerCount);
    tReads<u32> acquiredRecords = reads(attributes.acquiredRecordCount);
    tLinks interleaving = waitsFor(kInterleaveChannels);
    std::vector<tReads<u32>> enabled = readsEach(kChannelEnabled);

    void compute(tStatus2& status) override {
        const u32 requested = records.getDesiredValue(status);
        if ((records.isUserSet() ? requested : acquiredRecords.getValue(status)) != 1)
            return raise(status, kRecordsDoNotFit,
                         report().conflicting(kRecordCount, u64{requested}).item(tReportKey::mostRecords, 1u));

        const u32 channelCount = readCapability(capabilities.channelCount, status),
                  bytes = sampleBytes.getValue(status);
        if (channelCount == 0 || bytes == 0) return raise(status, kDigitizerInternal);
        const u64 share = memory.getValue(status) / channelCount;
        const u32 total = pretrigger.getValue(status) + posttrigger.getValue(status);
        if (total > share)
            return raise(status, kRecordsDoNotFit,
                         report()
                             .conflicting(kSamplesPerChannel, length.getDesiredValue(status))
                             .item(tReportKey::mostRecordSamples, share));
        k.memory.recordCount = 1;
        k.memory.recordLengthScaled = total / bytes;
        actualRecords.setValue(1, status);
        actualLength.setValue(total, status);
    }
};

// The default is the resolution of the converter.
struct tGavrikResolutionBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<u32> size = reads(kSampleSize);
    tCoerces<u32> resolution = coerces(kDigitizerResolution);

    void compute(tStatus2& status) override {
        const u32 bits = size.getDesiredValue(status);
        if (!isSampleSize(bits)) raise(status, kDigitizerInternal);
        resolution.setValue(std::min(resolution.getDefaultValue(), bits), status);
    }
};

struct tGavrikInterleavingBuilder final : tBuilder {
    using tBuilder::tBuilder;
    std::vector<tReads<u32>> enabled = readsEach(kChannelEnabled);
    tReads<u32> interleave = reads(kInterleaveChannels);
    tWrites<u32> interleaved = writes(attributes.interleavedChannels);

    void compute(tStatus2& status) override {
        const bool isOn = interleave.getValue(status) != 0;
        u32 count = 0;
        for (const auto& channel : enabled) count += channel.getValue(status) != 0;
        if (!isOn || count == 0) count = 1;
        u.fetch.interleavedChannelCount = u.timing.fetchChannelCount = k.acquisition.interleaveFactor = count;
        k.acquisition.interleaveFactorA = isOn ? 4 : 1;
        k.acquisition.interleaveFactorB = isOn ? 2 : 1;
        interleaved.setValue(count, status);
    }
};

struct tGavrikFetchStrategyBuilder final : tBuilder {
    using tBuilder::tBuilder;
    tReads<u32> interleave = reads(kInterleaveChannels), channelCount = reads(kChannelCount);
    tReads<u32> byChannelCount = reads(kFetchStrategySwitch);

    void compute(tStatus2& status) override {
        u.fetch.fetchStrategy = byChannelCount.getDesiredValue(status) ? channelCount.getDesiredValue(status) > 1
                                                                       : interleave.getDesiredValue(status) != 0;
    }
};

}

void wireMemory(tWiring& wiring) {
    wiring.add<tGavrikOspSampleSizeSettingsBuilder>();
    wiring.add<tUSB4471MemNumRecordsSettingsBuilder>();
}

void addInterleavingBuilder(tWiring& wiring) { wiring.add<tGavrikInterleavingBuilder>(); }
void addFetchStrategyBuilder(tWiring& wiring) { wiring.add<tGavrikFetchStrategyBuilder>(); }
void addResolutionBuilder(tWiring& wiring) { wiring.add<tGavrikResolutionBuilder>(); }

}

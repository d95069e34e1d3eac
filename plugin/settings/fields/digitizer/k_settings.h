#pragma once
// The K settings of a digitizer: those that are sent to the board. Each block travels as its bytes.

#include "framework/runtime/resource_identifier.h"
#include "framework/runtime/settings.h"
#include "plugin/settings/fields/digitizer/acquisition_record.h"
#include "plugin/settings/fields/digitizer/clocking.h"
#include "plugin/settings/fields/digitizer/trigger_record.h"

namespace nZVHSDR4QLR100 {

// What the calibration source puts out.
namespace nCalSource {
constexpr u32 kDC = 0, kTone = 1, kGround = 2, kSecondTone = 4;
}

// The level of the calibration source at nCalSource::kDC.
namespace nCalGain {
constexpr u32 kZero = 0, kReference = 4;
}

// Where the input of a start or reference trigger listens, and for what.
namespace nTriggerInput {
constexpr u32 kSoftware = 0, kRouted = 1, kImmediate = 2;
}
namespace nInputCondition {
constexpr u32 kRisingEdge = 1, kFallingEdge = 2, kHighLevel = 3, kLowLevel = 4;
}

namespace nChannelCoupling {
constexpr u32 kDC = 0, kAC = 1;
}

#pragma pack(push, 4) // the block ends 4 bytes short of a multiple of 8
struct tGroupedDeviceRecord {
    u32 sampleFormatCode = 1, calSourceCode = nCalSource::kGround, calGainCode = 1;
    u32 testToneDivisorMinusOne = 1, testToneHighCount = 1;
    u32 word20 = 1, word24 = 1, word28 = 0;
    u64 word32 = 0;
    u32 ospSampleBytes = 2;
    u32 word44 = 0, word48 = 0;
};
#pragma pack(pop)
static_assert(sizeof(tGroupedDeviceRecord) == 52);
static_assert(offsetof(tGroupedDeviceRecord, sampleFormatCode) == 0);
static_assert(offsetof(tGroupedDeviceRecord, calSourceCode) == 4);
static_assert(offsetof(tGroupedDeviceRecord, calGainCode) == 8);
static_assert(offsetof(tGroupedDeviceRecord, testToneDivisorMinusOne) == 12);
static_assert(offsetof(tGroupedDeviceRecord, testToneHighCount) == 16);
static_assert(offsetof(tGroupedDeviceRecord, ospSampleBytes) == 40);

struct tGroupedMemoryRecord {
    u32 recordCount = 0, recordLengthScaled = 0, sampleBytes = 0;
};
static_assert(sizeof(tGroupedMemoryRecord) == 12);
static_assert(offsetof(tGroupedMemoryRecord, recordLengthScaled) == 4);
static_assert(offsetof(tGroupedMemoryRecord, sampleBytes) == 8);

struct tGroupedRoutingRecord {
    struct tLine {
        u32 word0 = 0, word4 = 1, word8 = 0;
        u32 pulseWidthTicks = 15;
        u32 word16 = 0;
    };

    u32 word0 = 0, word4 = 0, word8 = 2, word12 = 3;
    u32 word16 = 0, word20 = 0, word24 = 2, word28 = 3;
    u32 jclkSyncEnabledA = 0, jclkSyncSameEdgeA = 0;
    u32 triggerInputKind = nTriggerInput::kImmediate, triggerInputCondition = nInputCondition::kHighLevel;
    u32 jclkSyncEnabledB = 0, jclkSyncSameEdgeB = 0;
    u32 referenceTriggerInputKind = nTriggerInput::kImmediate;
    u32 referenceTriggerInputCondition = nInputCondition::kHighLevel;
    std::array<tLine, 8> lines;
};
static_assert(offsetof(tGroupedRoutingRecord::tLine, pulseWidthTicks) == 12);
static_assert(sizeof(tGroupedRoutingRecord) == 224);
static_assert(offsetof(tGroupedRoutingRecord, jclkSyncEnabledA) == 32);
static_assert(offsetof(tGroupedRoutingRecord, jclkSyncSameEdgeA) == 36);
static_assert(offsetof(tGroupedRoutingRecord, triggerInputKind) == 40);
static_assert(offsetof(tGroupedRoutingRecord, triggerInputCondition) == 44);
static_assert(offsetof(tGroupedRoutingRecord, jclkSyncEnabledB) == 48);
static_assert(offsetof(tGroupedRoutingRecord, jclkSyncSameEdgeB) == 52);
static_assert(offsetof(tGroupedRoutingRecord, referenceTriggerInputKind) == 56);
static_assert(offsetof(tGroupedRoutingRecord, referenceTriggerInputCondition) == 60);
static_assert(offsetof(tGroupedRoutingRecord, lines) == 64);

struct tGroupedExtensionRecord {
    u32 word0 = 1;
    std::array<u32, 49> words4{};
    u64 word200 = 0;
};
static_assert(sizeof(tGroupedExtensionRecord) == 208);

struct tGroupedKChannelRecord {
    u32 inputRangeCode = 7;
    u32 word4 = 0;
    u32 trimCap1Code = 0, trimCap2Code = 0;
    u32 couplingCode = nChannelCoupling::kDC, impedanceCode = 1'000'000, bandwidthCode = 12;
    u32 channelActive = 0, offsetDacCode = 2048, usesCalSignal = 0;
    u32 word40 = 1, word44 = 0;
    u64 word48 = 0;
    u8 word56 = 0;
    std::array<u8, 3> reserved57{};
    u32 word60 = 1, word64 = 1;
    u32 terminalConfigurationCode = 0;
    u32 word72 = 0;
    u32 bandwidthSwitch = 0;

    void clearReserved() { reserved57 = {}; }
};
static_assert(sizeof(tGroupedKChannelRecord) == 80);
static_assert(offsetof(tGroupedKChannelRecord, inputRangeCode) == 0);
static_assert(offsetof(tGroupedKChannelRecord, trimCap1Code) == 8);
static_assert(offsetof(tGroupedKChannelRecord, trimCap2Code) == 12);
static_assert(offsetof(tGroupedKChannelRecord, couplingCode) == 16);
static_assert(offsetof(tGroupedKChannelRecord, impedanceCode) == 20);
static_assert(offsetof(tGroupedKChannelRecord, bandwidthCode) == 24);
static_assert(offsetof(tGroupedKChannelRecord, channelActive) == 28);
static_assert(offsetof(tGroupedKChannelRecord, offsetDacCode) == 32);
static_assert(offsetof(tGroupedKChannelRecord, usesCalSignal) == 36);
static_assert(offsetof(tGroupedKChannelRecord, terminalConfigurationCode) == 68);
static_assert(offsetof(tGroupedKChannelRecord, bandwidthSwitch) == 76);

struct tGroupedKFields {
    static constexpr tFormRules kFormRules{.baseFirst = true};

    tGroupedDeviceRecord device;
    tGroupedMemoryRecord memory;
    tGroupedRoutingRecord routing;
    tGroupedAcquisitionRecord acquisition;
    tClockingSettings clocking;
    tGroupedTriggerRecord trigger;
    tGroupedExtensionRecord extension;
    std::vector<tGroupedKChannelRecord> channels; // they stay in place as long as their count does
    u32 trailer = 1;
    tOwnedCopy<iResourceIdentifier> identifier;

    template <class List> void external(List& list) {
        list(asBlock(acquisition), asBlock(trigger), asBlock(clocking), asBlock(memory), asBlock(routing),
             asBlock(device), asBlock(extension), asBlocks(channels));
        list(trailer);
        list(asOptional(identifier));
    }
};

}

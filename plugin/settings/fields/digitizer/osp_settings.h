#pragma once
// The onboard signal processing (OSP) of a digitizer: equalization, down-converters (DDC), filter chain and trigger.

#include "framework/runtime/resource_identifier.h"
#include "framework/runtime/settings.h"

namespace nZVHSDR4QLR100 {

struct tOspChannelEntry {
    u32 pathEnabled = 0, equalizationEnabled = 0;
    i32 gain = 65535, offset = 0; // 2^16 is a gain of 1, 2^17 an offset of half the full scale
};
static_assert(sizeof(tOspChannelEntry) == 16);

struct tOspChannel {
    tOspChannelEntry entry;
    std::vector<u32> coefficients; // of the equalization filter

    template <class List> void external(List& list) { list(asBlock(entry), asBlocks(coefficients)); }
};

struct tDdcSettings {
    enum class tMixerMode : u32 { off = 0, mode1 = 1, translation = 2 };

    u32 enabled = 0;
    u32 iChannel = 0, qChannel = 0;
    i32 iPhase = 0, qPhase = 49152;          // of the oscillator
    u32 frequencyHigh = 0, frequencyLow = 1; // bits 32 to 47 and 0 to 31 of its frequency word
    tMixerMode mixerMode = tMixerMode::translation;

    template <class List> void external(List& list) { list(asBlock(*this)); }
};
static_assert(sizeof(tDdcSettings) == 32);

// These two come from the coefficient files.
struct tFilterCoefficientInfo {
    u32 word0 = 1, word4 = 1, isHalfBand = 1, word12 = 1, tapCount = 1, coefficientCount = 1;

    friend bool operator==(const tFilterCoefficientInfo&, const tFilterCoefficientInfo&) = default;
};

struct tResamplerCoefficientInfo {
    u32 word0 = 1, coefficientCount = 1;

    friend bool operator==(const tResamplerCoefficientInfo&, const tResamplerCoefficientInfo&) = default;
};

struct tOspFilterChainSettings {
    u32 cicDecimation = 1;
    u32 cicEnabled = 0, firstFirEnabled = 0, finalFirEnabled = 0;
    u32 cicGainShift = 1;
    tFilterCoefficientInfo finalFirInfo, firstFirInfo;
    u32 resamplerEnabled = 0, resamplingRatioHigh = 0, resamplingRatioLow = 1; // the ratio less 1, in 2^-48
    u32 word80 = 0;
    tResamplerCoefficientInfo resamplerInfo;
    u32 totalDelay = 0; // in IQ samples
};
static_assert(sizeof(tOspFilterChainSettings) == 96);
static_assert(offsetof(tOspFilterChainSettings, finalFirInfo) == 20);
static_assert(offsetof(tOspFilterChainSettings, firstFirInfo) == 44);
static_assert(offsetof(tOspFilterChainSettings, resamplerEnabled) == 68);
static_assert(offsetof(tOspFilterChainSettings, resamplerInfo) == 84);

struct tOspGeneralSettings {
    enum class tHsdErrorFlowErrorReporting : u32 {};

    tHsdErrorFlowErrorReporting errorReporting{};
    u32 errorReportingInterval = 0;
};
static_assert(sizeof(tOspGeneralSettings) == 8);

struct tTriggerSettings {
    enum class tAnalogTrigMode : u32 { edge = 2 };
    enum class tTrigSource : u32 { processedData = 2, none = 5 };
    enum class tSourceChannel : u32 { input = 0, processedData = 9 };

    tAnalogTrigMode mode = tAnalogTrigMode::edge;
    tTrigSource source = tTrigSource::none;
    tSourceChannel sourceChannel = tSourceChannel::input;
    u32 slope = 1;
    u32 firstLevel = 0, secondLevel = 0;
    u32 burstEnabled = 0, burstWord = 0;
    u32 burstLength = 0; // in IQ samples
    std::array<u32, 3> magnitudes{};
    u32 word48 = 1;
};
static_assert(sizeof(tTriggerSettings) == 52);
static_assert(offsetof(tTriggerSettings, burstEnabled) == 24);
static_assert(offsetof(tTriggerSettings, magnitudes) == 36);

struct tOspKFields {
    static constexpr tFormRules kFormRules{.baseFirst = true};

    u32 firstWord = 1;
    std::vector<tOspChannel> channels; // both stay in place as long as their counts do
    std::vector<tDdcSettings> ddcs;
    std::vector<u32> finalStageCoefficients, firstStageCoefficients, resamplerCoefficients;
    tOspFilterChainSettings filterChain;
    tOspGeneralSettings general;
    tTriggerSettings trigger;
    tOwnedCopy<iResourceIdentifier> identifier;

    template <class List> void external(List& list) {
        u32 channelCount = static_cast<u32>(channels.size()), ddcCount = static_cast<u32>(ddcs.size());
        list(firstWord, channelCount, ddcCount);
        list(counted(channels, channelCount));
        list(counted(ddcs, ddcCount));
        list(asBlocks(finalStageCoefficients), asBlocks(firstStageCoefficients), asBlocks(resamplerCoefficients));
        list(asBlock(filterChain), asBlock(general), asBlock(trigger), asOptional(identifier));
    }
};

}

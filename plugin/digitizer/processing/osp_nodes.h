#pragma once
// The nodes that onboard processing adds to a digitizer's graph: one for each field of its settings, and the values
// that only its own builders exchange.

#include "plugin/digitizer/graph/inode.h"
#include "plugin/digitizer/processing/ref_inode.h"
#include "plugin/settings/fields/digitizer/osp_settings.h"

#include <deque>

namespace nZVHSDE4QLR100 {

using nZVHSDR4QLR100::tDdcSettings;
using nZVHSDR4QLR100::tFilterCoefficientInfo;
using nZVHSDR4QLR100::tOspGeneralSettings;
using nZVHSDR4QLR100::tResamplerCoefficientInfo;
using nZVHSDR4QLR100::tTriggerSettings;
using tWords = std::vector<u32>;

struct tOspChannelReferences {
    explicit tOspChannelReferences(nZVHSDR4QLR100::tOspChannel& channel);

    tDepRefInode<u32> pathEnabled, equalizationEnabled;
    tDepRefInode<i32> gain, offset;
    tDepRefInode<tWords> coefficients;
};

struct tDdcReferences {
    explicit tDdcReferences(tDdcSettings& ddc);

    tDepRefInode<u32> enabled, iChannel, qChannel;
    tDepRefInode<i32> iPhase, qPhase;
    tDepRefInode<u32> frequencyHigh, frequencyLow;
    tDepRefInode<tDdcSettings::tMixerMode> mixerMode;
};

struct tFilterChainReferences {
    explicit tFilterChainReferences(nZVHSDR4QLR100::tOspFilterChainSettings& chain);

    tDepRefInode<u32> cicDecimation, cicEnabled, firstFirEnabled, finalFirEnabled, cicGainShift;
    tDepRefInode<tFilterCoefficientInfo> finalFirInfo, firstFirInfo;
    tDepRefInode<u32> resamplerEnabled, resamplingRatioHigh, resamplingRatioLow, word80;
    tDepRefInode<tResamplerCoefficientInfo> resamplerInfo;
    tDepRefInode<u32> totalDelay;
};

struct tTriggerReferences {
    explicit tTriggerReferences(tTriggerSettings& trigger);

    tDepRefInode<tTriggerSettings::tAnalogTrigMode> mode;
    tDepRefInode<tTriggerSettings::tTrigSource> source;
    tDepRefInode<tTriggerSettings::tSourceChannel> sourceChannel;
    tDepRefInode<u32> slope, firstLevel, secondLevel, burstEnabled, burstWord, burstLength;
    tDepRefInode<u32> magnitudeA, magnitudeB, magnitudeC, word48;
};

// The lists in the settings must have their final sizes before these nodes refer to them.
struct tOspReferenceAttributes {
    explicit tOspReferenceAttributes(nZVHSDR4QLR100::tOspKFields& settings);

    tDepRefInode<u32> firstWord;
    std::deque<tOspChannelReferences> channels;
    std::deque<tDdcReferences> ddcs;
    tDepRefInode<tWords> finalStageCoefficients, firstStageCoefficients, resamplerCoefficients;
    tFilterChainReferences filterChain;
    tDepRefInode<tOspGeneralSettings::tHsdErrorFlowErrorReporting> errorReporting;
    tDepRefInode<u32> errorReportingInterval;
    tTriggerReferences trigger;
};

// Down-converter c belongs to channel c.
struct tOspChannelNodes {
    explicit tOspChannelNodes(u32 index);

    tDepInode<u32> channelFeedsDdc;
    tDepInode<u32> ddcInputChannel, ddcQInputChannel, ddcOutputChannel; // only the second has a writer
};

struct tOspNodes {
    explicit tOspNodes(nZVHSDR4QLR100::tOspKFields& settings);

    tOspReferenceAttributes words;
    std::deque<tOspChannelNodes> channels;

    tDepInode<u32> ospDataPathInUse, ospMixerInUse, ospEqualizationMode;
    tDepInode<u32> ddcFirstStageDecimation, ddcFinalStageDecimation, ddcTotalDecimation, ddcRateDecimation;
    tDepInode<u64> resamplerNumerator, resamplerDenominator;
    tDepInode<double> ospGroupDelay; // s
    tDepInode<u32> timingEngineAux;
    tDepInode<u32> referenceTriggerAuxNode; // has no writer
};

}

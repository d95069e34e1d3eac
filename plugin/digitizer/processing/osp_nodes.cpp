#include "plugin/digitizer/processing/osp_nodes.h"

namespace nZVHSDE4QLR100 {

using namespace nZVHSDR4QLR100;

tOspChannelReferences::tOspChannelReferences(tOspChannel& channel)
    : pathEnabled(channel.entry.pathEnabled), equalizationEnabled(channel.entry.equalizationEnabled),
      gain(channel.entry.gain), offset(channel.entry.offset), coefficients(channel.coefficients) {}

tDdcReferences::tDdcReferences(tDdcSettings& ddc)
    : enabled(ddc.enabled), iChannel(ddc.iChannel), qChannel(ddc.qChannel), iPhase(ddc.iPhase), qPhase(ddc.qPhase),
      frequencyHigh(ddc.frequencyHigh), frequencyLow(ddc.frequencyLow), mixerMode(ddc.mixerMode) {}

tFilterChainReferences::tFilterChainReferences(tOspFilterChainSettings& chain)
    : cicDecimation(chain.cicDecimation), cicEnabled(chain.cicEnabled), firstFirEnabled(chain.firstFirEnabled),
      finalFirEnabled(chain.finalFirEnabled), cicGainShift(chain.cicGainShift), finalFirInfo(chain.finalFirInfo),
      firstFirInfo(chain.firstFirInfo), resamplerEnabled(chain.resamplerEnabled),
      resamplingRatioHigh(chain.resamplingRatioHigh), resamplingRatioLow(chain.resamplingRatioLow),
      word80(chain.word80), resamplerInfo(chain.resamplerInfo), totalDelay(chain.totalDelay) {}

tTriggerReferences::tTriggerReferences(tTriggerSettings& trigger)
    : mode(trigger.mode), source(trigger.source), sourceChannel(trigger.sourceChannel), slope(trigger.slope),
      firstLevel(trigger.firstLevel), secondLevel(trigger.secondLevel), burstEnabled(trigger.burstEnabled),
      burstWord(trigger.burstWord), burstLength(trigger.burstLength), magnitudeA(trigger.magnitudes[0]),
      magnitudeB(trigger.magnitudes[1]), magnitudeC(trigger.magnitudes[2]), word48(trigger.word48) {}

tOspReferenceAttributes::tOspReferenceAttributes(tOspKFields& settings)
    : firstWord(settings.firstWord), finalStageCoefficients(settings.finalStageCoefficients),
      firstStageCoefficients(settings.firstStageCoefficients), resamplerCoefficients(settings.resamplerCoefficients),
      filterChain(settings.filterChain), errorReporting(settings.general.errorReporting),
      errorReportingInterval(settings.general.errorReportingInterval), trigger(settings.trigger) {
    for (tOspChannel& channel : settings.channels) channels.emplace_back(channel);
    for (tDdcSettings& ddc : settings.ddcs) ddcs.emplace_back(ddc);
}

tOspChannelNodes::tOspChannelNodes(u32 index) {
    channelFeedsDdc.preset(0);
    for (auto* node : {&ddcInputChannel, &ddcQInputChannel, &ddcOutputChannel}) node->preset(index);
}

tOspNodes::tOspNodes(tOspKFields& settings) : words(settings) {
    for (u32 index = 0; index < settings.channels.size(); ++index) channels.emplace_back(index);
    for (auto* node : {&ospDataPathInUse, &ospMixerInUse, &ospEqualizationMode, &ddcFirstStageDecimation,
                       &ddcFinalStageDecimation, &timingEngineAux, &referenceTriggerAuxNode})
        node->preset(0);
    ddcTotalDecimation.preset(1);
    ddcRateDecimation.preset(1);
    resamplerNumerator.preset(0);
    resamplerDenominator.preset(0);
    ospGroupDelay.preset(0.0);
}

}

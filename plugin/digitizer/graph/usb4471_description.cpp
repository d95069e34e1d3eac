// The capabilities, defaults and presets of the USB carrier's digitizer.

#include "plugin/digitizer/graph/attribute_ids.h"
#include "plugin/digitizer/graph/digitizer_description.h"
#include "plugin/settings/fields/digitizer/k_settings.h"

namespace nZVHSDE4QLR100 {
namespace {

using namespace nZVHSDR4QLR100;

using tValues = std::vector<double>;
using tCodes = std::vector<u32>;

// clang-format off
void fillCapabilities(tDigitizerCapabilities& c) {
    // The fields below come in groups of lists that belong together by position: an index found in
    // one list picks the entry at the same place in its companions, so an entry is added to or
    // removed from the whole group at once. fillCapabilities also reads back two fields that it
    // has set, channelCount and bytesPerSample, so these must come before their readers.
    c.channelCount                    = 2;
    // The classes are named by strings, so the compiler does not notice a misspelled one.
    c.primitiveClassName              = "nZVHSDR4QLR100::tLanvexMacroPrimitive";
    c.supervisorClassName             = "nZVQLR100::tHarlo2LanvexMacroSupervisor";
    c.megaSupervisorClassName         = "nZVHSDR4QLR100::tMegaSupervisor";

    c.supportedCouplings              = std::vector{tCoupling::ac, tCoupling::dc, tCoupling::ground};
    c.supportedTerminalConfigurations = std::vector{tTerminalConfiguration::groundReferenced};
    c.impedanceValues                 = tValues{1e6};
    c.impedanceCodes                  = tCodes{1000000};
    // One column of these four lists describes one range. The fifth, for example, is a range of
    // 1.0 with an offset of at most 4.0, a reference range of 1.0 and the code 9. The ranges
    // ascend, which is the order that findFirstNotBelow needs, while their codes descend.
    c.inputRanges                     = tValues{0.04, 0.1, 0.2, 0.4, 1.0, 2.0, 4.0, 10.0, 20.0, 40.0};
    c.offsetLimits                    = tValues{0.4,  0.4, 0.4, 0.4, 4.0, 4.0, 4.0, 25.0, 25.0, 25.0};
    c.offsetReferenceRanges           = tValues{0.1,  0.1, 0.1, 0.1, 1.0, 1.0, 1.0, 10.0, 10.0, 10.0};
    c.inputRangeCodes                 = tCodes {15,   13,  12,  11,  9,   8,   7,   3,    2,    0};
    // These three lists go together as well: 2e7 has a delay of 1.5e-8 and the code 6, and 5e7 has
    // no delay and the code 10.
    c.bandwidthValues                 = tValues{2e7,    5e7};
    c.bandwidthDelays                 = tValues{1.5e-8, 0.0};
    c.bandwidthCodes                  = tCodes {6,      10};
    // Both special requests lead to 5e7, which is itself an entry of bandwidthValues and so has a
    // delay and a code.
    c.bandwidthForZeroRequest         = 5e7;
    c.bandwidthForMinusOneRequest     = 5e7;
    c.maxInputLevel                   = 30.0;
    // The only entry of impedanceValues is 1e6, so there is no 50 ohm setting that needs a limit.
    c.maxInputLevel50Ohm              = 0.0;
    c.offsetDacCodeCount              = 4096;
    c.offsetDacInverted               = true;
    c.tisAllowed                      = false;

    c.bytesPerSample                  = 1;
    c.bytesPerSampleCopy              = c.bytesPerSample;
    // The largest code of an 8-bit sample, 2^8 - 1. It agrees with the single byte per sample
    // above, and with the defaults of kSampleSize and kFetchDataType in describeUSB4471.
    c.maxSampleCode                   = 255;
    c.supportedSampleSizes            = tCodes{8};

    // The same 1e8 stands in the defaults of kTimebaseRate and kSampleClockRate and in the preset
    // of actualSampleRate; a change here does not reach them.
    c.maxTimebaseRate                 = 1e8;
    c.reportRequestedSampleRate       = false;
    c.sampleClockDestinationFlag      = false;
    c.vcxoPhaseDacMinimum             = 0;
    c.vcxoPhaseDacMaximum             = 256;
    c.vcxoPhaseStepDefault            = 0.0;
    c.ioConnectorFixedDelay           = 0.0;
    c.ioConnectorDelayCycles          = 0.0;

    c.supportedTriggerTypes           = std::vector{tTriggerType::analogEdge, tTriggerType::analogWindow, tTriggerType::none,
                                                    tTriggerType::immediate, tTriggerType::software, tTriggerType::digitalEdge};
    c.channelTriggerCouplings         = std::vector{tCoupling::dc};
    c.externalTriggerCouplings        = std::vector{tCoupling::ac, tCoupling::dc};
    c.externalTriggerImpedances       = std::vector{tApproxValue{1e6, 1e-13}};
    c.hasExternalTriggerInput         = false;
    // The index that follows those of the channels: with two channels, 0 and 1, it is 2.
    c.externalTriggerSourceIndex      = c.channelCount;
    c.autoTriggerExtraSamples         = 0;
    c.fixedTriggerRange               = 10.0;
    c.defaultHysteresisFraction       = 0.025;
    c.triggerCodeA                    = 255;
    c.triggerCodeB                    = 0;
    c.useCodeAFor10470                = true;
    c.useCodeBFor10469                = true;
    c.triggerDelayCycles              = 0;
    c.ospTriggerDelayCycles           = 0;
    c.extraTriggerDelayCycles         = 0;

    using tWaveform = tHsdCalSignalWaveform;
    // Each waveform has its source code at the same place in calSourceCodes. No waveform and
    // ground share kGround; the waveforms given by number, 2 and 10474, have the codes 6 and 3.
    c.calSignalWaveforms              = std::vector{tWaveform::none, tWaveform::dc, tWaveform::squareWave,
                                                    tWaveform::ground, tWaveform{2}, tWaveform{10474}};
    c.calSourceCodes                  = tCodes{nCalSource::kGround, nCalSource::kDC, nCalSource::kTone,
                                               nCalSource::kGround, 6, 3};
    // A gain of 0.0 goes with kZero, and 3.75 with kReference.
    c.calGainValues                   = tValues{0.0, 3.75};
    c.calGainCodes                    = tCodes{nCalGain::kZero, nCalGain::kReference};
    c.fixedCalGainCode                = 1;
    c.selfCalMapRevision              = 0;
    c.oldestSelfCalMapRevision        = 0;
    c.extCalMapRevision               = 0;
    c.oldestExtCalMapRevision         = 0;
}
// clang-format on

void presetInternalNodes(tDeviceNodes& nodes) {
    nodes.clockScheme.preset(nZVHSDR4QLR100::tClockingSettings::tClockScheme::lockedToReference);
    // The divisor and the rate must agree: 1e8 divided by 1 is the 1e8 of the next line.
    nodes.sampleClockDivisor.preset(1);
    nodes.actualSampleRate.preset(1e8);
    nodes.acquiredRecordCount.preset(1);
    nodes.dataComponents.preset(1, 1);
    // With these two, analog triggers are set in sample codes and need no trigger constants from the EEPROM.
    nodes.ospTriggerEnable.preset(1, 1);
    nodes.ospTriggerMode.preset(0, 1);
    nodes.ospTimebaseRate.preset(0.0);
    nodes.processingDelay.preset(0.0);
    // The loop takes pointers from a braced list, which compiles only when they have one type. A
    // node of another type needs a line of its own.
    for (auto* node :
         {&nodes.preTriggerCount, &nodes.postTriggerCount, &nodes.memoryGroupNode, &nodes.syncEdgeEnableNode,
          &nodes.slopeLinkNode, &nodes.tdcCorrectionActive, &nodes.onboardProcessingMode, &nodes.ospInUse,
          &nodes.ospTimingEngineRequest, &nodes.ospTriggerActive})
        node->preset(0);
}

}

// Builds the description in two steps: the initializer leaves the capabilities empty, and
// fillCapabilities sets them before the return. presetInternalNodes is only stored here, not
// called. Nothing is read from a device, so the graph listing can use the result for a board that
// is not plugged in. Of the optional groups five are supported; tdc is not among them, which fits
// the default 0 of kUseTdc.
tDigitizerDescription describeUSB4471() {
    using enum tSupportGroup;
    // clang-format off
    tDigitizerDescription carrier{
        .capabilities = {},
        .supportedGroups = {records, referenceTrigger, startTrigger, sampleClock, calibration},
        .unsupportedAttributes = {kAutoTriggerExtraTime},
        .deviceDefaults = {
            {kSampleSize,           8},
            {kDigitizerResolution,  8},
            {kOnboardTimebaseRate,  1e8},
            {kReferenceAuxValue,    1e8},
            {kSampleClockRate,      1e8},
            {kTimebaseRate,         1e8},
            {kFetchDataType,        tHsdReadDataType::oneByte},
            {kVcxoDacCode,          169},
            {kPowerClockFrequency,  2.5e6},
            {kMinimumTimebaseRate,  1e6},
            {kOnboardMemorySamples, 8388606},
            {kVerifyChecksums,      1},
            {kFetchDirectTransfer,  0},
            {kInterleaveChannels,   1},
            {kFetchStrategySwitch,  1},
            {kUseTdc,               0},
        },
        .channelDefaults = {
            {kTrimCap1Code, 15},
            {kTrimCap2Code, 15},
            {kOption6584,   128},
            {kFilterCutoff, 2e7},
        },
        .presetInternalNodes = presetInternalNodes,
    };
    // clang-format on
    fillCapabilities(carrier.capabilities);
    return carrier;
}

}

#pragma once
// What a digitizer can do. Every field may be absent: `readCapability(capabilities.inputRanges, status)`.

#include "framework/attributes/catalogue/digitizer.h"
#include "framework/attributes/catalogue/triggers.h"
#include "framework/status/catalogue/digitizer_graph.h"
#include "framework/status/status.h"
#include "plugin/digitizer/graph/approx_value.h"
#include "plugin/digitizer/graph/support_group.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

namespace nZVHSDE4QLR100 {

// A list of codes is parallel to the values above it, and so are lists that stand on one line.
struct tDigitizerCapabilities {
    template <class T> using tList = std::optional<std::vector<T>>;

    std::optional<u32> channelCount;
    std::optional<std::string> primitiveClassName, supervisorClassName, megaSupervisorClassName;
    std::array<std::optional<bool>, kOptionalGroupCount> groupSupported; // by tSupportGroup

    // front end
    tList<tCoupling> supportedCouplings;
    tList<tTerminalConfiguration> supportedTerminalConfigurations;
    tList<double> impedanceValues;
    tList<u32> impedanceCodes;
    tList<double> inputRanges, offsetLimits, offsetReferenceRanges; // ascending
    tList<u32> inputRangeCodes;
    tList<double> bandwidthValues, bandwidthDelays; // ascending
    tList<u32> bandwidthCodes;
    tList<double> alternateBandwidths;
    std::optional<double> bandwidthForZeroRequest, bandwidthForMinusOneRequest;
    std::optional<double> maxInputLevel, maxInputLevel50Ohm;
    std::optional<u32> offsetDacCodeCount;
    std::optional<bool> offsetDacInverted, tisAllowed;

    // samples
    std::optional<u32> bytesPerSample, bytesPerSampleCopy, maxSampleCode;
    tList<u32> supportedSampleSizes;
    tList<u32> realSampleSizes;
    tList<u32> complexSampleSizes;
    std::optional<u32> ospCapabilityWord;

    // clocks
    std::optional<double> maxTimebaseRate;
    std::optional<bool> reportRequestedSampleRate, sampleClockDestinationFlag, compareTerminalNamesDirectly;
    std::optional<u32> deviceReferenceFrequency, referenceRangeMinimum, referenceRangeMaximum, referenceRangeStep;
    tList<u32> referenceFrequencies, referenceTableValues;
    std::optional<u32> vcxoPhaseDacMinimum, vcxoPhaseDacMaximum;
    std::optional<double> vcxoPhaseStepDefault, vcxoPhaseStep;
    std::optional<double> ioConnectorFixedDelay, ioConnectorDelayCycles;

    // triggers
    tList<tTriggerType> supportedTriggerTypes;
    tList<tCoupling> channelTriggerCouplings;
    tList<tCoupling> externalTriggerCouplings;
    tList<tApproxValue> externalTriggerImpedances;
    std::optional<bool> hasExternalTriggerInput;
    std::optional<u32> externalTriggerSourceIndex, autoTriggerExtraSamples;
    std::optional<double> fixedTriggerRange, defaultHysteresisFraction;
    std::optional<u32> triggerCodeA, triggerCodeB;
    std::optional<bool> useCodeAFor10470, useCodeBFor10469;
    std::optional<u32> triggerDelayCycles, ospTriggerDelayCycles, extraTriggerDelayCycles;

    // calibration
    tList<tHsdCalSignalWaveform> calSignalWaveforms;
    tList<u32> calSourceCodes;
    tList<double> calGainValues;
    tList<u32> calGainCodes;
    std::optional<u32> fixedCalGainCode;
    std::optional<u32> selfCalMapRevision, oldestSelfCalMapRevision, extCalMapRevision, oldestExtCalMapRevision;
};

// Raises kDigitizerInternal and returns zero or an empty list when the capability is absent.
template <class T> const T& readCapability(const std::optional<T>& capability, tStatus2& status,
                                           std::source_location where = std::source_location::current()) {
    static const T none{};
    if (capability) return *capability;
    raise(status, kDigitizerInternal, where);
    return none;
}

}

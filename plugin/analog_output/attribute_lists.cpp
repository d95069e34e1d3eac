#include "plugin/analog_output/attribute_lists.h"

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/reserved.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"

namespace nZVQLX100 {
namespace {

// clang-format off
constexpr tAttributeList kAOChannelList({
    kChannelType, kOutputType, kOutputCurrentUnits, kOutputOffsetTerminal, kOutputOffsetSource, kOutputOffsetValue,
    kOutputReferenceMayBeGround, kOutputReferenceIsGround, kOutputReferenceTerminal, kOutputReferenceSource,
    kOutputReferenceValue, kOutputRangeHigh, kOutputRangeLow, kAOTransferMechanism, kAOTransferCondition,
    kOutputCoefficients, kOutputMaximum, kAOMemoryMapped, kOutputMinimum, kReglitch, kOutputResolution,
    kOutputResolutionUnits, kOutputTerminalConfiguration, kAOUsbRequestSize, kAOUsbRequestCount,
    kAOOnboardMemoryOnly, kOutputVoltageUnits, kOption6438});

constexpr tAttributeList kAORefactorChannelList({
    kChannelType, kOutputType, kOutputCurrentUnits, kOutputOffsetTerminal, kOutputOffsetSource, kOutputOffsetValue,
    kOutputReferenceMayBeGround, kOutputReferenceIsGround, kOutputReferenceTerminal, kOutputReferenceSource,
    kOutputReferenceValue, kOutputRangeHigh, kOutputRangeLow, kAOTransferMechanism, kAOTransferCondition,
    kOutputCoefficients, kOutputMaximum, kAOMemoryMapped, kOutputMinimum, kReglitch, kOutputResolution,
    kOutputResolutionUnits, kOutputTerminalConfiguration, kAOUsbRequestSize, kAOUsbRequestCount,
    kAOOnboardMemoryOnly, kOutputVoltageUnits, kOption6438, kOption11976, kPhysicalChannel});

constexpr tAttributeList kAODeviceList({
    kOutputBufferSize, kOutputFIFOSize, kRegenerationMode, kWriteWaitMode, kWriteSleepTime});

constexpr tAttributeList kAORefactorDeviceList({
    kOutputBufferSize, kOutputFIFOSize, kOutputConditionAChannels, kOutputConditionA, kOutputConditionBChannels,
    kOutputConditionB, kRegenerationMode, kWriteSleepTime, kWriteWaitMode});

constexpr tAttributeList kAOTimingList({
    kStartTriggerAnalogCoupling, kStartTriggerAnalogHysteresis, kStartTriggerAnalogLevel, kStartTriggerAnalogSlope,
    kStartTriggerAnalogSource, kPauseTriggerAnalogCoupling, kPauseTriggerAnalogHysteresis, kPauseTriggerAnalogLevel,
    kPauseTriggerAnalogSource, kPauseTriggerAnalogCondition, kPauseTriggerWindowBottom, kPauseTriggerWindowCoupling,
    kPauseTriggerWindowSource, kPauseTriggerWindowTop, kPauseTriggerWindowCondition, kStartTriggerWindowBottom,
    kStartTriggerWindowCoupling, kStartTriggerWindowSource, kStartTriggerWindowTop, kStartTriggerWindowCondition,
    kReferenceTriggerDigitalEdge, kReferenceTriggerDigitalSource, kStartTriggerDigitalEdge,
    kStartTriggerDigitalSource, kPauseTriggerDigitalSource, kPauseTriggerDigitalLevel, kReferenceClockDestinations,
    kTimebaseDestinations, kPauseTriggerDestinations, kReferenceTriggerDestinations, kSampleClockDestinations,
    kStartTriggerDestinations, kOutputTransferBlock, kMasterTimebaseRate, kOption4931, kSimultaneousUpdate,
    kPauseTriggerTerminal, kPauseTriggerType, kOption10592, kNextSampleWaitOption, kNextSampleWaitCount,
    kNextSampleWaitMode, kReferenceClockRate, kReferenceClockSource, kSampleClockEdge, kMaximumSampleRate,
    kSampleClockRate, kSampleClockSource, kSampleClockTerminal, kTimebaseEdge, kSampleClockDivisor, kOption4869,
    kTimebaseRate, kTimebaseSource, kOption12540, kAcquisitionType, kSamplesPerChannel, kTimingType, kStartDelay,
    kStartDelayUnits, kStartTriggerTerminal, kStartTriggerType, kLinkedPulse, kLinkedPulseKind,
    kTimingControllerTime});

constexpr tAttributeList kAORefactorTimingList({
    kStartTriggerAnalogCoupling, kOption12001, kOption12002, kOption12004, kOption12003, kOption12005,
    kStartTriggerAnalogHysteresis, kStartTriggerAnalogLevel, kStartTriggerAnalogSlope, kStartTriggerAnalogSource,
    kPauseTriggerAnalogCoupling, kOption12016, kOption12017, kOption12019, kOption12018, kOption12020,
    kPauseTriggerAnalogHysteresis, kPauseTriggerAnalogLevel, kPauseTriggerAnalogSource,
    kPauseTriggerAnalogCondition, kPauseTriggerWindowBottom, kPauseTriggerWindowCoupling, kOption12021,
    kOption12022, kOption12024, kOption12023, kOption12025, kPauseTriggerWindowSource, kPauseTriggerWindowTop,
    kPauseTriggerWindowCondition, kStartTriggerWindowBottom, kStartTriggerWindowCoupling, kOption12031,
    kOption12032, kOption12034, kOption12033, kOption12035, kStartTriggerWindowSource, kStartTriggerWindowTop,
    kStartTriggerWindowCondition, kOption8739, kOption8740, kOption8742, kOption8741, kOption8743,
    kStartTriggerDigitalEdge, kStartTriggerDigitalSource, kOption8744, kOption8745, kOption8747, kOption8746,
    kOption8748, kPauseTriggerDigitalSource, kPauseTriggerDigitalLevel, kReferenceClockDestinations,
    kTimebaseDestinations, kPauseTriggerDestinations, kSampleClockDestinations, kStartTriggerDestinations,
    kOption9554, kOption9555, kOutputTransferBlock, kMasterTimebaseRate, kOption4931, kSimultaneousUpdate,
    kPauseTriggerTerminal, kPauseTriggerType, kOption10592, kNextSampleWaitOption, kNextSampleWaitCount,
    kNextSampleWaitMode, kReferenceClockRate, kReferenceClockSource, kSampleClockEdge, kOption8734, kOption8735,
    kOption8737, kOption8736, kOption8738, kMaximumSampleRate, kOption12028, kSampleClockRate, kSampleClockSource,
    kSampleClockTerminal, kTimebaseEdge, kSampleClockDivisor, kOption4869, kTimebaseRate, kTimebaseSource,
    kOption10593, kOption12540, kAcquisitionType, kSamplesPerChannel, kTimingType, kStartDelay, kStartDelayUnits,
    kOption6415, kStartTriggerTerminal, kStartTriggerType, kLinkedPulse, kLinkedPulseKind, kTimingControllerTime,
    kOption12160});
// clang-format on

}

const tAttributeHash kAOChannelAttributes = kAOChannelList;
const tAttributeHash kAORefactorChannelAttributes = kAORefactorChannelList;
const tAttributeHash kAODeviceAttributes = kAODeviceList;
const tAttributeHash kAORefactorDeviceAttributes = kAORefactorDeviceList;
const tAttributeHash kAOTimingAttributes = kAOTimingList;
const tAttributeHash kAORefactorTimingAttributes = kAORefactorTimingList;

}

#pragma once
// The attributes of analog output, as most boards have them.

#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"
#include "plugin/boards/attributes/timing_steps.h"

namespace nZVQLX100 {

// clang-format off
constexpr tStep kOutputDeviceSteps[]{
    {kOutputBufferSize, 0ul},
    {kOutputFIFOSize,   8191ul,                     between(1ul, 8191ul)},
    {kWriteWaitMode,    tWaitMode::sleep,           oneOf(tWaitMode::poll, tWaitMode::yield, tWaitMode::sleep)},
    {kWriteSleepTime,   0.001,                      between(0.0, 4294967.295)},
    {kRegenerationMode, tRegenerationMode::allowed,
        oneOf(tRegenerationMode::allowed, tRegenerationMode::forbidden, tRegenerationMode{10381})},
};

constexpr tStep kOutputRateSteps[]{
    {kSampleClockRate, 1000.0, between(kAboveZero, 1e7)},
};

constexpr tStep kOutputStartTriggerSteps[]{
    {kStartTriggerDigitalSource, u"TXF6"},
};

constexpr tStep kUpdateSteps[]{
    {kAcquisitionType,         tAcquisitionType::continuous,
        oneOf(tAcquisitionType::finite, tAcquisitionType::continuous, tAcquisitionType::singlePoint)},
    {kSamplesPerChannel,       1000ul},
    {kTimingType,              tSampleTimingType::onDemand,  oneOf(tSampleTimingType::sampleClock, tSampleTimingType::onDemand)},
    {kSampleClockSource,       u"ao/SampleClockTimebase"},
    {kSampleClockDestinations, kEmptyText},
    {kSimultaneousUpdate,      0u},
    {kOutputTransferBlock,     0ul},
    {kOption12540,             0u},
};

// These are all the steps of a board whose output has no clock.
constexpr tStep kUnclockedOutputSteps[]{
    {kTimingType,      tSampleTimingType::onDemand,  oneOf(tSampleTimingType::onDemand)},
    {kAcquisitionType, tAcquisitionType::continuous, oneOf(tAcquisitionType::continuous)},
};

constexpr tStep kOutputChannelSteps[]{
    {kReglitch,                    0u,                                         oneOf(0u)},
    {kAOOnboardMemoryOnly,         0u},
    {kAOMemoryMapped,              0u},
    {kOption6438,                  u""},
    {kOutputTerminalConfiguration, tTerminalConfiguration::groundReferenced,   oneOf(tTerminalConfiguration::groundReferenced)},
    {kChannelType,                 tChannelType::analogOutput,                 oneOf(tChannelType::analogOutput)},
    {kOutputType,                  tUsageTypeAO::voltage,                      oneOf(tUsageTypeAO::voltage)},
    {kOutputVoltageUnits,          tVoltageUnits::volts,                       oneOf(tVoltageUnits::volts)},
    {kOutputMaximum,               0.0,                                        kAnyNumber},
    {kOutputMinimum,               0.0,                                        kAnyNumber},
    {kOutputCurrentUnits,          tCurrentUnits::amperes,                     oneOf(tCurrentUnits::amperes)},
    {kOutputReferenceMayBeGround,  0u},
    {kOutputReferenceIsGround,     0u},
    {kAOTransferCondition,         tOutputDataTransferCondition::notFull,
        oneOf(tOutputDataTransferCondition::notFull, tOutputDataTransferCondition::empty,
              tOutputDataTransferCondition::halfEmpty, tOutputDataTransferCondition{10240})},
    {kAOUsbRequestSize,            32768u,                                     between(1024u, 524288u)},
    {kAOUsbRequestCount,           0u,                                         between(0u, 0u)},
    {kAOTransferMechanism,         tDataTransferActiveTransferMode::immediate,
        oneOf(tDataTransferActiveTransferMode::dma, tDataTransferActiveTransferMode::interrupts,
              tDataTransferActiveTransferMode::immediate)},
    {kOutputRangeHigh,             10.0,                                       between(-10.0, 10.0)},
    {kOutputRangeLow,              -10.0,                                      between(-10.0, 10.0)},
    {kOutputReferenceValue,        10.0,                                       between(0.0, 10.0)},
    {kOutputReferenceSource,       tSourceSelection::internal,                 oneOf(tSourceSelection::internal)},
    {kOutputReferenceTerminal,     u"",                                        oneOf(u"")},
    {kOutputOffsetValue,           0.0,                                        between(0.0, 0.0)},
    {kOutputOffsetSource,          tSourceSelection::internal,                 oneOf(tSourceSelection::internal)},
    {kOutputOffsetTerminal,        u"",                                        oneOf(u"")},
    {kOutputResolutionUnits,       tResolutionType::bits,                      oneOf(tResolutionType::bits)},
    {kOutputResolution,            16.0,                                       oneOf(16.0)},
};
// clang-format on

}

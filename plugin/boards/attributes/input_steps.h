/*
 * Gives the defaults and limits of analog input in separate tables for the device, the timing and
 * the channels, with timing split further into rates, triggers and the scan itself. The values
 * hang together across tables: the FIFO size also caps the transfer threshold, and the convert
 * rate follows from its divisor. Boards that differ restate single rows in changes.h, so an edit
 * here reaches just the boards without such a row. The sleep time of a read goes up to 4294967.295
 * seconds, the largest 32-bit number of milliseconds.
 */
#pragma once
// The attributes of analog input, as most boards have them.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/channel.h"
#include "framework/attributes/catalogue/sensors.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"
#include "plugin/boards/attributes/timing_steps.h"

namespace nZVQLX100 {

// clang-format off
constexpr tStep kInputDeviceSteps[]{
    {kInputBufferSize,         0ul},
    {kFrontEndReport1State,    0u},
    {kFrontEndReport1Channels, kEmptyText},
    {kFrontEndReport2State,    0u},
    {kFrontEndReport2Channels, kEmptyText},
    {kFrontEndReport3State,    0u},
    {kFrontEndReport3Channels, kEmptyText},
    {kInputFIFOSize,           4095ul,                    between(0ul, 4095ul)},
    {kOption8903,              0u},
    {kOverwriteMode,           tOverwriteMode::forbidden, oneOf(tOverwriteMode::allowed, tOverwriteMode::forbidden)},
    {kReadWaitMode,            tWaitMode::poll,
        oneOf(tWaitMode::block, tWaitMode::poll, tWaitMode::yield, tWaitMode::sleep)},
    {kReadSleepTime,           0.001,                     between(0.0, 4294967.295)},
    {kNextSampleWaitFlag,      0u},
};

// The lower limit keeps the rate above zero, since a clock at zero would never deliver a sample.
// Together with the 1000 samples per channel in kScanSteps, the default rate makes an acquisition
// of one second. kFiveVolts restates the rate with a lower limit of its own but the same upper
// one.
constexpr tStep kInputRateSteps[]{
    {kSampleClockRate,   1000.0,    between(kAboveZero, 6666666.67)},
    {kMaximumSampleRate, 6666670.0, between(kAboveZero, 6666666.67)},
};

// The start trigger is preset to TXF0 and the reference trigger to TXF1, so that using both with
// their defaults does not tie them to one terminal.
constexpr tStep kInputStartTriggerSteps[]{
    {kStartTriggerDigitalSource, u"TXF0"},
};

// The type admits only a digital edge or none, yet the analog edge and window settings get their
// defaults here as well. A board with analog triggers therefore needs just the wider choice of
// types from kAnalogTriggers, and the rest is already in place. The default of 2 pretrigger
// samples is also the lowest number allowed. Levels, hysteresis and window bounds start at 0.0 and
// accept any number.
constexpr tStep kReferenceTriggerSteps[]{
    {kReferenceTriggerType,             tTriggerType::none,                 oneOf(tTriggerType::digitalEdge, tTriggerType::none)},
    {kPretriggerSamples,                2u,                                 between(2u, 4294967295u)},
    {kReferenceTriggerDigitalSource,    u"TXF1"},
    {kReferenceTriggerDigitalEdge,      tEdge::rising,                      oneOf(tEdge::rising, tEdge::falling)},
    {kReferenceTriggerDestinations,     kEmptyText},
    {kReferenceTriggerAnalogSource,     u"ATXF0"},
    {kReferenceTriggerAnalogSlope,      tSlope::rising,                     oneOf(tSlope::rising, tSlope::falling)},
    {kReferenceTriggerAnalogLevel,      0.0,                                kAnyNumber},
    {kReferenceTriggerAnalogHysteresis, 0.0,                                kAnyNumber},
    {kReferenceTriggerAnalogCoupling,   tCoupling::dc,                      oneOf(tCoupling::dc)},
    {kReferenceTriggerWindowSource,     u"ATXF0"},
    {kReferenceTriggerWindowCondition,  tWindowTriggerCondition1::entering,
        oneOf(tWindowTriggerCondition1::entering, tWindowTriggerCondition1::leaving)},
    {kReferenceTriggerWindowTop,        0.0,                                kAnyNumber},
    {kReferenceTriggerWindowBottom,     0.0,                                kAnyNumber},
    {kReferenceTriggerWindowCoupling,   tCoupling::dc,                      oneOf(tCoupling::dc)},
};

// The convert clock is given twice, as a rate and as a divisor of the 20 MHz timebase, and the
// defaults agree: 20000000 / 80 is 250000. The limits agree too, because the smallest divisor, 2,
// gives the highest rate, 1e7. At 1000 samples per second there is room for 250 conversions within
// each sample period. The convert delay is 3.0 ticks; if the units change to seconds, the value
// has to change with them, or it would mean three seconds.
constexpr tStep kScanSteps[]{
    {kAcquisitionType,          tAcquisitionType::continuous,
        oneOf(tAcquisitionType::finite, tAcquisitionType::continuous, tAcquisitionType::singlePoint)},
    {kSamplesPerChannel,        1000ul},
    {kTimingType,               tSampleTimingType::onDemand,  oneOf(tSampleTimingType::sampleClock, tSampleTimingType::onDemand)},
    {kSampleClockSource,        u"ai/SampleClockTimebase"},
    {kSampleClockExportAction,  tExportAction::pulse,         oneOf(tExportAction::pulse, tExportAction::level)},
    {kSampleClockDestinations,  kEmptyText},
    {kOption10592,              0},
    {kConvertClockRate,         250000.0,                     between(kJustAboveZero, 1e7)},
    {kMaximumConvertRate,       1e7,                          between(kJustAboveZero, 1e7)},
    {kConvertClockSource,       u"ai/ConvertClockTimebase"},
    {kConvertClockEdge,         tEdge::rising,                oneOf(tEdge::rising, tEdge::falling)},
    {kConvertClockDivisor,      80u,                          between(2u, 4294967295u)},
    {kConvertClockTimebase,     tQIOAIConvertTimebaseSource::timebase20MHz,
        oneOf(tQIOAIConvertTimebaseSource::sampleClockTimebase, tQIOAIConvertTimebaseSource::timebase20MHz)},
    {kConvertDelay,             3.0,                          kAnyNumber},
    {kConvertDelayUnits,        tDigitalWidthUnits::ticks,    oneOf(tDigitalWidthUnits::seconds, tDigitalWidthUnits::ticks)},
    {kConvertClockDestinations, kEmptyText},
    {kConvertClockPolarity,     tPolarity::activeLow,         oneOf(tPolarity::activeLow)},
    {kHoldCompleteDestinations, kEmptyText},
    {kHoldCompletePolarity,     tPolarity::activeHigh,        oneOf(tPolarity::activeHigh, tPolarity::activeLow)},
    {kLinkedPulse,              4294967295u},
    {kLinkedPulseKind,          tSignal::convertPulse,        oneOf(tSignal::convertPulse, tSignal{12487})},
    {kTimingControllerTime,     0.0,                          between(0.0, 1e6)},
    {kInputTransferBlock,       0ul},
};

// Many rows have a single permitted value: they describe what the board is, not what a user may
// choose. The range is the main choice, with mirrored lists for its low and high ends. At the
// widest, 20 volts over 16 bits make steps of about 0.000305 volts. The upper limit of the
// transfer threshold, 4095, matches the FIFO size in kInputDeviceSteps. A USB request count of 0
// is the only one allowed until kUSB replaces the row. The bridge resistance must stay above zero,
// hence its limit of 1e-7.
constexpr tStep kInputChannelSteps[]{
    {kAutoZeroChannel,         u""},
    {kAutoZeroMode,            notifying(tAutoZeroMode::none),             oneOf(tAutoZeroMode::none)},
    {kOption6438,              u""},
    {kChannelType,             tChannelType::analogInput,                  oneOf(tChannelType::analogInput)},
    {kMinimum,                 -10.0,                                      kAnyNumber},
    {kMaximum,                 10.0,                                       kAnyNumber},
    {kInputUnits,              tVoltageUnits::volts,                       oneOf(tVoltageUnits::volts)},
    {kRangeLow,                -10.0,                                      oneOf(-10.0, -5.0, -1.0, -0.2)},
    {kRangeHigh,               10.0,                                       oneOf(0.2, 1.0, 5.0, 10.0)},
    {kAbsoluteMinimum,         -10.0,                                      oneOf(-10.0)},
    {kAbsoluteMaximum,         10.0,                                       oneOf(10.0)},
    {kScanWord,                1u,                                         oneOf(1u)},
    {kFilterEnable,            0u,                                         oneOf(0u)},
    {kFilterCutoff,            0.0,                                        kAnyNumber},
    {kResolutionUnits,         tResolutionType::bits,                      oneOf(tResolutionType::bits)},
    {kResolution,              16.0,                                       oneOf(16.0)},
    {kRawSampleSize,           16u,                                        oneOf(16u)},
    {kRawSampleJustification,  tDataJustification::right,                  oneOf(tDataJustification::right)},
    {kAITransferMechanism,     tDataTransferActiveTransferMode::immediate,
        oneOf(tDataTransferActiveTransferMode::dma, tDataTransferActiveTransferMode::interrupts,
              tDataTransferActiveTransferMode::immediate)},
    {kAIMemoryMapped,          0u},
    {kAITransferCondition,     tInputDataTransferCondition::notEmpty,
        oneOf(tInputDataTransferCondition::notEmpty, tInputDataTransferCondition{10236},
              tInputDataTransferCondition::halfFull, tInputDataTransferCondition{10238})},
    {kAIUsbRequestSize,        32768u,                                     between(1024u, 524288u)},
    {kAIUsbRequestCount,       0u,                                         between(0u, 0u)},
    {kOption6392,              0u},
    {kOption10748,             0u},
    {kIsInScan,                1u},
    {kTrackHoldSettlingTime,   0.0,                                        kAnyNumber},
    {kOption9048,              1u},
    {kAITransferThreshold,     256u,                                       between(6u, 4095u)},
    {kCodeOffset,              0.0,                                        kAnyNumber},
    {kInputSource,             u"",                                        oneOf(u"")},
    {kExcitationSource,        tExcitationSource::external,                oneOf(tExcitationSource::external)},
    {kExcitationValue,         0.0,                                        kAnyNumber},
    {kExcitationQuantity,      tExcitationVoltageOrCurrent::voltage},
    {kExcitationScalingValue,  0.0,                                        kAnyNumber},
    {kStrainGageType,          tStrainGageBridgeType{10183}},
    {kBridgeConfiguration,     tBridgeConfiguration::none},
    {kShuntCalibration,        0u,                                         oneOf(0u)},
    {kShuntCalibrationSelect,  tShuntCalSelect{12513},                     oneOf(tShuntCalSelect{12513})},
    {kNativeUnits,             tAINativeUnits::volts,                      oneOf(tAINativeUnits::volts)},
    {kExcitationUsedInScaling, 0u},
    {kBridgeResistance,        350.0,                                      atLeast(1e-7)},
    {kResistanceConfiguration, tResistanceConfiguration{2}},
    {kExcitationDCorAC,        tExcitationDCorAC::dc,                      oneOf(tExcitationDCorAC::dc)},
    {kADCTimingMode,           tADCTimingMode{10195}},
    {kOption12692,             0u,                                         oneOf(0u)},
};
// clang-format on

}

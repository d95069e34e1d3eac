/*
 * Groups the departures from the common attribute lists by board trait. Each row pairs the kind of
 * expert whose list is concerned with one complete step, and because a step carries a default
 * together with its limits, a row restates both even where just one differs. Some traits touch the
 * same attributes, such as the input ranges or the convert clock, so look for overlaps before
 * giving one board two of them.
 */
#pragma once
// How some boards differ from the attribute lists that most boards follow.

#include "framework/attributes/catalogue/analog_input.h"
#include "framework/attributes/catalogue/analog_output.h"
#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/transfer.h"
#include "framework/attributes/catalogue/triggers.h"
#include "plugin/boards/attributes/board_attributes.h"
#include "plugin/boards/attributes/timing_steps.h"

namespace nZVQLX100 {

using enum tExpertKind;

// The kind is needed beside the step because several experts hold the same attribute: aiTiming,
// aoTiming and cdioTiming each have their own kAcquisitionType.
struct tChange {
    tExpertKind kind;
    tStep step;

    // Hands whatever follows the kind to the constructor of tStep, so a row reads as it would in a
    // step table. It is not explicit, which lets rows be plain braces, and it takes its arguments
    // by value, so text such as u"ATXF0" arrives as a pointer.
    constexpr tChange(tExpertKind expert, auto... line) : kind(expert), step(line...) {}
};

// clang-format off
// What sets every USB board apart: no reference clock, no single-point timing, transfers of another kind.
constexpr tChange kUSB[]{
    {aiTiming,    kReferenceClockSource,       kOmitted},
    {aiTiming,    kReferenceClockRate,         kOmitted},
    {aiTiming,    kReferenceClockDestinations, kOmitted},
    {aiTiming,    kAcquisitionType,            tAcquisitionType::continuous,
        oneOf(tAcquisitionType::finite, tAcquisitionType::continuous)},
    {aoTiming,    kReferenceClockSource,       kOmitted},
    {aoTiming,    kReferenceClockRate,         kOmitted},
    {aoTiming,    kReferenceClockDestinations, kOmitted},
    {aoTiming,    kAcquisitionType,            tAcquisitionType::continuous,
        oneOf(tAcquisitionType::finite, tAcquisitionType::continuous)},
    {aiChannel,   kAITransferMechanism,        tDataTransferActiveTransferMode::immediate,
        oneOf(tDataTransferActiveTransferMode::usb, tDataTransferActiveTransferMode::immediate)},
    {aiChannel,   kAIMemoryMapped,             0u,                                         oneOf(0u)},
    {aiChannel,   kAIUsbRequestCount,          4u,                                         between(1u, 16u)},
    {aoChannel,   kAOMemoryMapped,             0u,                                         oneOf(0u)},
    {aoChannel,   kAOUsbRequestCount,          4u,                                         between(1u, 16u)},
    {aoChannel,   kAOTransferMechanism,        tDataTransferActiveTransferMode::immediate,
        oneOf(tDataTransferActiveTransferMode::usb, tDataTransferActiveTransferMode::immediate)},
    {cdioTiming,  kAcquisitionType,            tAcquisitionType::continuous,
        oneOf(tAcquisitionType::finite, tAcquisitionType::continuous)},
    {cdioChannel, kDITransferMechanism,        tDataTransferActiveTransferMode::immediate,
        oneOf(tDataTransferActiveTransferMode::usb, tDataTransferActiveTransferMode::immediate)},
    {cdioChannel, kDOTransferMechanism,        tDataTransferActiveTransferMode::immediate,
        oneOf(tDataTransferActiveTransferMode::usb, tDataTransferActiveTransferMode::immediate)},
    {cdioChannel, kDIUsbRequestCount,          4u,                                         between(1u, 16u)},
    {cdioChannel, kDOUsbRequestCount,          4u,                                         between(1u, 16u)},
};

// Start and reference triggers wait for an event, so they gain an analog edge and a window; pause
// triggers watch a state, so they gain a level and a window. The default stays none throughout.
// Analog output has no row for a reference trigger.
constexpr tChange kAnalogTriggers[]{
    {aiTiming, kStartTriggerType,     tTriggerType::none,
        oneOf(tTriggerType::analogEdge, tTriggerType::analogWindow, tTriggerType::digitalEdge, tTriggerType::none)},
    {aiTiming, kReferenceTriggerType, tTriggerType::none,
        oneOf(tTriggerType::analogEdge, tTriggerType::analogWindow, tTriggerType::digitalEdge, tTriggerType::none)},
    {aiTiming, kPauseTriggerType,     tTriggerType::none,
        oneOf(tTriggerType::analogLevel, tTriggerType::analogWindow, tTriggerType::digitalLevel, tTriggerType::none)},
    {aoTiming, kStartTriggerType,     tTriggerType::none,
        oneOf(tTriggerType::analogEdge, tTriggerType::analogWindow, tTriggerType::digitalEdge, tTriggerType::none)},
    {aoTiming, kPauseTriggerType,     tTriggerType::none,
        oneOf(tTriggerType::analogLevel, tTriggerType::analogWindow, tTriggerType::digitalLevel, tTriggerType::none)},
};

// Rate and divisor describe one clock, so the two arguments must agree: on the default 20 MHz
// timebase the rate is 20000000 / divisor, and 250000 goes with 80. The rate is a whole number
// here and becomes a double for the attribute.
template <i32 rate, u32 divisor> constexpr tChange kConvertClock[]{
    {aiTiming, kConvertClockRate,    double(rate), between(kJustAboveZero, 1e7)},
    {aiTiming, kConvertClockDivisor, divisor,      between(2u, 4294967295u)},
};

// Adds 0.1, 0.5 and 2.0 to the four ranges of kInputChannelSteps. The low and high ends are
// separate attributes with mirrored lists, so a further range needs an entry in both.
constexpr tChange kSevenInputRanges[]{
    {aiChannel, kRangeLow,  -10.0, oneOf(-10.0, -5.0, -2.0, -1.0, -0.5, -0.2, -0.1)},
    {aiChannel, kRangeHigh, 10.0,  oneOf(0.1, 0.2, 0.5, 1.0, 2.0, 5.0, 10.0)},
};

// What the input takes follows from the resistor that the current flows through.
constexpr tChange kCurrentInputs[]{
    {aiChannel, kRangeLow,  -10.0, kAnyNumber},
    {aiChannel, kRangeHigh, 10.0,  kAnyNumber},
};

// A sample of 18 bits does not fit the usual 16, so the raw size grows to 32. The FIFO limit drops
// from 4095 to 2047, and the upper limit of the transfer threshold drops with it. The filter still
// starts off, but the limit that held it to 0 is gone.
constexpr tChange kEighteenBits[]{
    {aiDevice,  kInputFIFOSize,       2047ul,  between(0ul, 2047ul)},
    {aiChannel, kFilterEnable,        0u},
    {aiChannel, kFilterCutoff,        40000.0, oneOf(40000.0)},
    {aiChannel, kResolution,          18.0,    oneOf(18.0)},
    {aiChannel, kRawSampleSize,       32u,     oneOf(32u)},
    {aiChannel, kAITransferThreshold, 256u,    between(6u, 2047u)},
};

// Either end of the output range may lie anywhere from -11 to 11, in step with a reference of up
// to 11. The source starts as internal; ATXF0 is the preset terminal for an external one.
constexpr tChange kExternalReference[]{
    {aoChannel, kOutputRangeHigh,         10.0,                       between(-11.0, 11.0)},
    {aoChannel, kOutputRangeLow,          -10.0,                      between(-11.0, 11.0)},
    {aoChannel, kOutputReferenceValue,    5.5,                        between(0.0, 11.0)},
    {aoChannel, kOutputReferenceSource,   tSourceSelection::internal, oneOf(tSourceSelection::internal, tSourceSelection::external)},
    {aoChannel, kOutputReferenceTerminal, u"ATXF0"},
};

// An offset can shift the output either way, so unlike the reference value it may be negative.
constexpr tChange kExternalOffset[]{
    {aoChannel, kOutputOffsetValue,    0.0,                        between(-11.0, 11.0)},
    {aoChannel, kOutputOffsetSource,   tSourceSelection::internal, oneOf(tSourceSelection::internal, tSourceSelection::external)},
    {aoChannel, kOutputOffsetTerminal, u"ATXF0"},
};

// The range runs from 0 to 0.02, which is 20 mA in amperes, and the limits leave no room for a
// negative end or for a voltage output.
constexpr tChange kCurrentOutputs[]{
    {aoChannel, kOutputType,      tUsageTypeAO::current, oneOf(tUsageTypeAO::current)},
    {aoChannel, kOutputRangeHigh, 0.02,                  between(0.0, 0.02)},
    {aoChannel, kOutputRangeLow,  0.0,                   between(0.0, 0.02)},
};

// The 10.0 range goes, and the defaults and absolute limits shrink to 5. The convert clock slows
// down as well: 20000000 / 600 is 33333.3, so those two rows change together. The lowest sample
// rate equals 20000000 / 4294967295, where the divisor is the largest that 32 bits hold. Analog
// output is left with immediate transfers on an empty condition, without memory mapping.
constexpr tChange kFiveVolts[]{
    {aiTiming,  kSampleClockRate,      1000.0,                                     between(0.004656612874161595, 6666666.67)},
    {aiTiming,  kConvertClockRate,     33333.3,                                    between(kJustAboveZero, 1e7)},
    {aiTiming,  kConvertClockDivisor,  600u,                                       between(2u, 4294967295u)},
    {aiChannel, kMinimum,              -5.0,                                       kAnyNumber},
    {aiChannel, kMaximum,              5.0,                                        kAnyNumber},
    {aiChannel, kRangeLow,             -5.0,                                       oneOf(-5.0, -1.0, -0.2)},
    {aiChannel, kRangeHigh,            5.0,                                        oneOf(0.2, 1.0, 5.0)},
    {aiChannel, kAbsoluteMinimum,      -5.0,                                       oneOf(-5.0)},
    {aiChannel, kAbsoluteMaximum,      5.0,                                        oneOf(5.0)},
    {aiChannel, kOption9048,           0u},
    {aoDevice,  kOutputFIFOSize,       0ul,                                        between(1ul, 0ul)},
    {aoChannel, kAOOnboardMemoryOnly,  0u,                                         oneOf(0u)},
    {aoChannel, kAOMemoryMapped,       0u,                                         oneOf(0u)},
    {aoChannel, kAOTransferCondition,  tOutputDataTransferCondition::empty,        oneOf(tOutputDataTransferCondition::empty)},
    {aoChannel, kAOTransferMechanism,  tDataTransferActiveTransferMode::immediate, oneOf(tDataTransferActiveTransferMode::immediate)},
    {aoChannel, kOutputRangeHigh,      5.0,                                        between(-5.0, 5.0)},
    {aoChannel, kOutputRangeLow,       -5.0,                                       between(-5.0, 5.0)},
    {aoChannel, kOutputReferenceValue, 5.0,                                        between(0.0, 5.0)},
};
// clang-format on

}

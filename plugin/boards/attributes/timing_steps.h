#pragma once
// What the timing of analog input and analog output share.

#include "framework/attributes/catalogue/timing.h"
#include "framework/attributes/catalogue/triggers.h"
#include "plugin/boards/attributes/step.h"

namespace nZVQLX100 {

// The lower bounds of ranges of rates. Some ranges use the second number, which is a little smaller.
constexpr double kAboveZero = 2.2250738585072014e-308, kJustAboveZero = 2.22507e-308;

// clang-format off
constexpr tStep kClockSteps[]{
    {kReferenceClockSource,       u"None"},
    {kReferenceClockRate,         1e7,              oneOf(1e7, 2e7)},
    {kReferenceClockDestinations, kEmptyText},
    {kSampleClockDivisor,         20000u,           between(2u, 4294967295u)},
    {kTimebaseRate,               2e7,              between(kAboveZero, 2e7)},
    {kTimebaseSource,             u"20MHzTimebase"},
    {kTimebaseEdge,               tEdge::rising,    oneOf(tEdge::rising, tEdge::falling)},
    {kSampleClockEdge,            tEdge::rising,    oneOf(tEdge::rising, tEdge::falling)},
    {kNextSampleWaitCount,        100u},
    {kNextSampleWaitOption,       0u},
    {kNextSampleWaitMode,         tWaitMode::block, oneOf(tWaitMode::block, tWaitMode::poll)},
};

// The step of the source terminal, which differs between input and output, comes between the list above and this one.
constexpr tStep kStartTriggerSteps[]{
    {kStartTriggerType, tTriggerType::none,        oneOf(tTriggerType::digitalEdge, tTriggerType::none)},
    {kStartDelay,       2.0,                       kAnyNumber},
    {kStartDelayUnits,  tDigitalWidthUnits::ticks,
        oneOf(tDigitalWidthUnits::samplePeriods, tDigitalWidthUnits::seconds, tDigitalWidthUnits::ticks)},
};

constexpr tStep kStartTriggerSettingSteps[]{
    {kStartTriggerDigitalEdge,      tEdge::rising,                      oneOf(tEdge::rising, tEdge::falling)},
    {kStartTriggerDestinations,     kEmptyText},
    {kStartTriggerAnalogSource,     u"ATXF0"},
    {kStartTriggerAnalogSlope,      tSlope::rising,                     oneOf(tSlope::rising, tSlope::falling)},
    {kStartTriggerAnalogLevel,      0.0,                                kAnyNumber},
    {kStartTriggerAnalogHysteresis, 0.0,                                kAnyNumber},
    {kStartTriggerAnalogCoupling,   tCoupling::dc,                      oneOf(tCoupling::dc)},
    {kStartTriggerWindowSource,     u"ATXF0"},
    {kStartTriggerWindowCondition,  tWindowTriggerCondition1::entering,
        oneOf(tWindowTriggerCondition1::entering, tWindowTriggerCondition1::leaving)},
    {kStartTriggerWindowTop,        0.0,                                kAnyNumber},
    {kStartTriggerWindowBottom,     0.0,                                kAnyNumber},
    {kStartTriggerWindowCoupling,   tCoupling::dc,                      oneOf(tCoupling::dc)},
};

constexpr tStep kPauseTriggerSteps[]{
    {kPauseTriggerType,             tTriggerType::none,               oneOf(tTriggerType::digitalLevel, tTriggerType::none)},
    {kPauseTriggerDigitalSource,    u"TXF1"},
    {kPauseTriggerDigitalLevel,     tLevel::high,                     oneOf(tLevel::high, tLevel::low)},
    {kPauseTriggerDestinations,     kEmptyText},
    {kPauseTriggerAnalogSource,     u"ATXF0"},
    {kPauseTriggerAnalogCondition,  tActiveLevel::above,              oneOf(tActiveLevel::above, tActiveLevel::below)},
    {kPauseTriggerAnalogLevel,      0.0,                              kAnyNumber},
    {kPauseTriggerAnalogHysteresis, 0.0,                              kAnyNumber},
    {kPauseTriggerAnalogCoupling,   tCoupling::dc,                    oneOf(tCoupling::dc)},
    {kPauseTriggerWindowSource,     u"ATXF0"},
    {kPauseTriggerWindowCondition,  tWindowTriggerCondition2::inside,
        oneOf(tWindowTriggerCondition2::inside, tWindowTriggerCondition2::outside)},
    {kPauseTriggerWindowTop,        0.0,                              kAnyNumber},
    {kPauseTriggerWindowBottom,     0.0,                              kAnyNumber},
    {kPauseTriggerWindowCoupling,   tCoupling::dc,                    oneOf(tCoupling::dc)},
};
// clang-format on

}

#pragma once
// What the timing of analog input and analog output share.

#include "plugin/boards/attributes/step.h"

namespace nZVQLX100 {

// Where ranges of rates begin. The second number is a little smaller, and some ranges begin there.
constexpr double kAboveZero = 2.2250738585072014e-308, kJustAboveZero = 2.22507e-308;

// clang-format off
constexpr tStep kClockSteps[]{
    {4886, "source terminal of the reference clock",             u"None"},
    {4885, "rate of the reference clock, in Hz",                 1e7,    oneOf(1e7, 2e7)},
    {8814, "terminals that get the reference clock",             kEmptyText},
    {6379, "divisor of the sample clock timebase",               20000u, between(2u, 4294967295u)},
    {4867, "rate of the sample clock timebase, in Hz",           2e7,    between(kAboveZero, 2e7)},
    {4872, "source terminal of the sample clock timebase",       u"20MHzTimebase"},
    {6380, "edge of the sample clock timebase",                  10280,  oneOf(10280, 10171)},
    {4865, "edge of the sample clock",                           10280,  oneOf(10280, 10171)},
    {8941, "wait for the next sample clock: count, 10 at least", 100u},
    {8942, "wait for the next sample clock: option",             0u},
    {8943, "wait for the next sample clock: how to wait",        12523,  oneOf(12523, 12524)},
};

// The source terminal follows here, which is another one for input and output.
constexpr tStep kStartTriggerSteps[]{
    {5011, "start trigger: type",              10230, oneOf(10150, 10230)},
    {6230, "start trigger: delay",             2.0,   kAnyNumber},
    {6344, "start trigger: unit of the delay", 10304, oneOf(10286, 10364, 10304)},
};

constexpr tStep kStartTriggerSettingSteps[]{
    {5124, "start trigger, digital edge: rising or falling",    10280, oneOf(10280, 10171)},
    {1412, "terminals that get the start trigger",              kEmptyText},
    {5016, "start trigger, analog edge: source",                u"ATXF0"},
    {5015, "start trigger, analog edge: rising or falling",     10280, oneOf(10280, 10171)},
    {5014, "start trigger, analog edge: level",                 0.0,   kAnyNumber},
    {5013, "start trigger, analog edge: hysteresis",            0.0,   kAnyNumber},
    {8755, "start trigger, analog edge: coupling",              10050, oneOf(10050)},
    {5120, "start trigger, analog window: source",              u"ATXF0"},
    {5121, "start trigger, analog window: entering or leaving", 10163, oneOf(10163, 10208)},
    {5123, "start trigger, analog window: top",                 0.0,   kAnyNumber},
    {5122, "start trigger, analog window: bottom",              0.0,   kAnyNumber},
    {8756, "start trigger, analog window: coupling",            10050, oneOf(10050)},
};

constexpr tStep kPauseTriggerSteps[]{
    {4966, "pause trigger: type",                             10230, oneOf(10152, 10230)},
    {4985, "pause trigger, digital level: source terminal",   u"TXF1"},
    {4992, "pause trigger, digital level: high or low",       10192, oneOf(10192, 10214)},
    {5653, "terminals that get the pause trigger",            kEmptyText},
    {4976, "pause trigger, analog level: source",             u"ATXF0"},
    {4977, "pause trigger, analog level: above or below",     10093, oneOf(10093, 10107)},
    {4969, "pause trigger, analog level: level",              0.0,   kAnyNumber},
    {4968, "pause trigger, analog level: hysteresis",         0.0,   kAnyNumber},
    {8758, "pause trigger, analog level: coupling",           10050, oneOf(10050)},
    {4979, "pause trigger, analog window: source",            u"ATXF0"},
    {4980, "pause trigger, analog window: inside or outside", 10199, oneOf(10199, 10251)},
    {4982, "pause trigger, analog window: top",               0.0,   kAnyNumber},
    {4981, "pause trigger, analog window: bottom",            0.0,   kAnyNumber},
    {8759, "pause trigger, analog window: coupling",          10050, oneOf(10050)},
};
// clang-format on

}

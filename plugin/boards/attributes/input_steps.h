#pragma once
// The attributes of analog input, as most boards have them.

#include "plugin/boards/attributes/timing_steps.h"

namespace nZVQLX100 {

// clang-format off
constexpr tStep kInputDeviceSteps[]{
    {6252,  "input buffer: samples",                                0ul},
    {10726, "front-end report 1: state of all channels",            0u},
    {10727, "front-end report 1: names of the channels concerned",  kEmptyText},
    {10902, "front-end report 2: state of all channels",            0u},
    {10903, "front-end report 2: names of the channels concerned",  kEmptyText},
    {10904, "front-end report 3: state of all channels",            0u},
    {10905, "front-end report 3: names of the channels concerned",  kEmptyText},
    {8970,  "input FIFO: samples per channel",                      4095ul, between(0ul, 4095ul)},
    {8903,  "not used",                                             0u},
    {4625,  "input buffer: whether unread samples are overwritten", 10159,  oneOf(10252, 10159)},
    {8754,  "input: how a read waits",                              12524,  oneOf(12523, 12524, 12525, 12547)},
    {8880,  "input: sleep while waiting, in seconds",               0.001,  between(0.0, 4294967.295)},
    {8985,  "wait for the next sample clock: flag",                 0u},
};

constexpr tStep kInputRateSteps[]{
    {4932, "rate of the sample clock, in Hz",                      1000.0,    between(kAboveZero, 6666666.67)},
    {8904, "highest sample rate, in Hz; worked out for each task", 6666670.0, between(kAboveZero, 6666666.67)},
};

constexpr tStep kInputStartTriggerSteps[]{
    {5127, "start trigger, digital edge: source terminal", u"TXF0"},
};

constexpr tStep kReferenceTriggerSteps[]{
    {5145, "reference trigger: type",                               10230, oneOf(10150, 10230)},
    {5189, "reference trigger: samples to keep from before it",     2u,    between(2u, 4294967295u)},
    {5172, "reference trigger, digital edge: source terminal",      u"TXF1"},
    {5168, "reference trigger, digital edge: rising or falling",    10280, oneOf(10280, 10171)},
    {1424, "terminals that get the reference trigger",              kEmptyText},
    {5156, "reference trigger, analog edge: source",                u"ATXF0"},
    {5155, "reference trigger, analog edge: rising or falling",     10280, oneOf(10280, 10171)},
    {5154, "reference trigger, analog edge: level",                 0.0,   kAnyNumber},
    {5153, "reference trigger, analog edge: hysteresis",            0.0,   kAnyNumber},
    {8757, "reference trigger, analog edge: coupling",              10050, oneOf(10050)},
    {5158, "reference trigger, analog window: source",              u"ATXF0"},
    {5159, "reference trigger, analog window: entering or leaving", 10163, oneOf(10163, 10208)},
    {5161, "reference trigger, analog window: top",                 0.0,   kAnyNumber},
    {5160, "reference trigger, analog window: bottom",              0.0,   kAnyNumber},
    {6231, "reference trigger, analog window: coupling",            10050, oneOf(10050)},
};

constexpr tStep kScanSteps[]{
    {4864,  "finite, continuous or single point",                    10123,    oneOf(10178, 10123, 12522)},
    {4880,  "samples per channel",                                   1000ul},
    {4935,  "what times the samples",                                10390,    oneOf(10388, 10390)},
    {6226,  "source terminal of the sample clock",                   u"ai/SampleClockTimebase"},
    {6251,  "exported signal: start of a scan, or all of it",        10265,    oneOf(10265, 10210)},
    {5731,  "terminals that get the exported signal",                kEmptyText},
    {10592, "not used",                                              0},
    {6216,  "rate of the convert clock, in Hz",                      250000.0, between(kJustAboveZero, 1e7)},
    {8905,  "highest convert rate, in Hz; worked out for each task", 1e7,      between(kJustAboveZero, 1e7)},
    {5378,  "source terminal of the convert clock",                  u"ai/ConvertClockTimebase"},
    {6227,  "edge of the convert clock",                             10280,    oneOf(10280, 10171)},
    {4917,  "divisor of the convert clock timebase",                 80u,      between(2u, 4294967295u)},
    {4921,  "timebase of the convert clock",                         12537,    oneOf(10284, 12537)},
    {4887,  "delay from the sample clock to the first conversion",   3.0,      kAnyNumber},
    {4868,  "unit of the delay to the first conversion",             10304,    oneOf(10364, 10304)},
    {5767,  "terminals that get the convert clock",                  kEmptyText},
    {5768,  "polarity of the convert clock",                         10096,    oneOf(10096)},
    {6381,  "terminals that get the hold-complete event",            kEmptyText},
    {6382,  "polarity of the hold-complete event",                   10095,    oneOf(10095, 10096)},
    {8784,  "linked pulse; 4294967295 for none",                     4294967295u},
    {8783,  "kind of the linked pulse",                              12530,    oneOf(12530, 12487)},
    {9556,  "time handed to the timing settings, in seconds",        0.0,      between(0.0, 1e6)},
    {8980,  "input transfers: samples in a block; 0 for any",        0ul},
};

constexpr tStep kInputChannelSteps[]{
    {6431,  "auto-zero: name of the channel to subtract",        u""},
    {5984,  "auto-zero: when to measure",                        notifying(10230), oneOf(10230)},
    {6438,  "not used",                                          u""},
    {6271,  "kind of channel",                                   10100,            oneOf(10100)},
    {6110,  "lowest value expected",                             -10.0,            kAnyNumber},
    {6109,  "highest value expected",                            10.0,             kAnyNumber},
    {4244,  "unit of the expected values",                       10348,            oneOf(10348)},
    {6166,  "input range: lower limit",                          -10.0,            oneOf(-10.0, -5.0, -1.0, -0.2)},
    {6165,  "input range: upper limit",                          10.0,             oneOf(0.2, 1.0, 5.0, 10.0)},
    {8901,  "chosen input range: lower limit",                   -10.0,            oneOf(-10.0)},
    {8902,  "chosen input range: upper limit",                   10.0,             oneOf(10.0)},
    {104,   "scan list: word of the channel",                    1u,               oneOf(1u)},
    {6146,  "filter: on or off",                                 0u,               oneOf(0u)},
    {6147,  "filter: cutoff, in Hz",                             0.0,              kAnyNumber},
    {5988,  "unit of the resolution",                            10109,            oneOf(10109)},
    {5989,  "resolution",                                        16.0,             oneOf(16.0)},
    {8922,  "bits of a raw sample",                              16u,              oneOf(16u)},
    {80,    "justification of raw samples",                      10279,            oneOf(10279)},
    {6177,  "data transfer: mechanism",                          10264,            oneOf(10054, 10204, 10264)},
    {6284,  "whether reads are memory-mapped",                   0u},
    {6283,  "data transfer: when the board asks for it",         10241,            oneOf(10241, 10236, 10237, 10238)},
    {10894, "USB transfer: size of a request",                   32768u,           between(1024u, 524288u)},
    {12288, "USB transfer: number of requests",                  0u,               between(0u, 0u)},
    {6392,  "not used",                                          0u},
    {10748, "not used",                                          0u},
    {8586,  "whether the channel is in the scan",                1u},
    {8552,  "settling time of the track and hold",               0.0,              kAnyNumber},
    {9048,  "not used",                                          1u},
    {8972,  "data transfer: samples in the FIFO that start one", 256u,             between(6u, 4095u)},
    {6430,  "offset, in codes, added when scaling",              0.0,              kAnyNumber},
    {8600,  "input ranges: name of the external channel",        u"",              oneOf(u"")},
    {6132,  "excitation: source",                                10167,            oneOf(10167)},
    {6133,  "excitation: value",                                 0.0,              kAnyNumber},
    {6134,  "excitation: voltage or current",                    10322},
    {6275,  "excitation: value to scale with",                   0.0,              kAnyNumber},
    {2434,  "strain gage: bridge type",                          10183},
    {135,   "bridge: configuration",                             10228},
    {148,   "bridge: shunt calibration",                         0u,               oneOf(0u)},
    {8661,  "bridge: shunt to calibrate with",                   12513,            oneOf(12513)},
    {10681, "native unit",                                       10348,            oneOf(10348)},
    {6140,  "excitation: whether it is used in scaling",         0u},
    {6124,  "bridge: nominal resistance, in ohms",               350.0,            atLeast(1e-7)},
    {6273,  "resistance: wires",                                 2},
    {6139,  "excitation: DC or AC",                              10050,            oneOf(10050)},
    {10745, "converter timing mode",                             10195},
    {12692, "not used",                                          0u,               oneOf(0u)},
};
// clang-format on

}

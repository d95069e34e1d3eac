#pragma once
// The attributes of analog output, as most boards have them.

#include "plugin/boards/attributes/timing_steps.h"

namespace nZVQLX100 {

// clang-format off
constexpr tStep kOutputDeviceSteps[]{
    {6253, "output buffer: samples",                               0ul},
    {8971, "output FIFO: samples per channel",                     8191ul, between(1ul, 8191ul)},
    {8881, "output: how a write waits",                            12547,  oneOf(12524, 12525, 12547)},
    {8882, "output: sleep while waiting, in seconds",              0.001,  between(0.0, 4294967.295)},
    {5203, "output buffer: whether old samples are put out again", 10097,  oneOf(10097, 10158, 10381)},
};

constexpr tStep kOutputRateSteps[]{
    {4932, "rate of the sample clock, in Hz", 1000.0, between(kAboveZero, 1e7)},
};

constexpr tStep kOutputStartTriggerSteps[]{
    {5127, "start trigger, digital edge: source terminal", u"TXF6"},
};

constexpr tStep kUpdateSteps[]{
    {4864,  "finite, continuous or single point",              10123, oneOf(10178, 10123, 12522)},
    {4880,  "samples per channel",                             1000ul},
    {4935,  "what times the samples",                          10390, oneOf(10388, 10390)},
    {6226,  "source terminal of the sample clock",             u"ao/SampleClockTimebase"},
    {5731,  "terminals that get the sample clock",             kEmptyText},
    {8608,  "whether the timebase itself is the sample clock", 0u},
    {8981,  "output transfers: samples in a block; 0 for any", 0ul},
    {12540, "not used",                                        0u},
};

// All that a board has whose output knows no clock.
constexpr tStep kUnclockedOutputSteps[]{
    {4935, "what times the samples",             10390, oneOf(10390)},
    {4864, "finite, continuous or single point", 10123, oneOf(10123)},
};

constexpr tStep kOutputChannelSteps[]{
    {307,   "glitches: whether they are evened out",          0u,     oneOf(0u)},
    {6202,  "whether samples stay in the board's own memory", 0u},
    {6287,  "whether updates are memory-mapped",              0u},
    {6438,  "not used",                                       u""},
    {6286,  "terminal configuration",                         10083,  oneOf(10083)},
    {6271,  "kind of channel",                                10102,  oneOf(10102)},
    {4360,  "voltage or current",                             10322,  oneOf(10322)},
    {4484,  "unit of voltages",                               10348,  oneOf(10348)},
    {4486,  "highest value to put out",                       0.0,    kAnyNumber},
    {4487,  "lowest value to put out",                        0.0,    kAnyNumber},
    {4361,  "unit of currents",                               10342,  oneOf(10342)},
    {6192,  "reference: whether it may be ground",            0u},
    {304,   "reference: whether it is ground",                0u},
    {6204,  "data transfer: when the board asks for it",      10242,  oneOf(10242, 10235, 10239, 10240)},
    {10895, "USB transfer: size of a request",                32768u, between(1024u, 524288u)},
    {12289, "USB transfer: number of requests",               0u,     between(0u, 0u)},
    {308,   "data transfer: mechanism",                       10264,  oneOf(10054, 10204, 10264)},
    {6190,  "output range: upper limit",                      10.0,   between(-10.0, 10.0)},
    {6189,  "output range: lower limit",                      -10.0,  between(-10.0, 10.0)},
    {6194,  "reference: value, in volts",                     10.0,   between(0.0, 10.0)},
    {306,   "reference: internal or external",                10200,  oneOf(10200)},
    {8786,  "reference: terminal of the external one",        u"",    oneOf(u"")},
    {8789,  "offset: value, in volts",                        0.0,    between(0.0, 0.0)},
    {8787,  "offset: internal or external",                   10200,  oneOf(10200)},
    {8788,  "offset: terminal of the external one",           u"",    oneOf(u"")},
    {6187,  "unit of the resolution",                         10109,  oneOf(10109)},
    {6188,  "resolution",                                     16.0,   oneOf(16.0)},
};
// clang-format on

}

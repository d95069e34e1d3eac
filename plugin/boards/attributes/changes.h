#pragma once
// In what boards differ from the lists that most of them follow.

#include "plugin/boards/attributes/board_attributes.h"
#include "plugin/boards/attributes/timing_steps.h"

namespace nZVQLX100 {

using enum tExpertKind;

struct tChange {
    tExpertKind kind;
    tStep step;

    constexpr tChange(tExpertKind expert, u32 id, const char* role, auto... setting)
        : kind(expert), step(id, role, setting...) {}
};

// clang-format off
// What sets every USB board apart: no reference clock, no single-point timing, transfers of another kind.
constexpr tChange kUSB[]{
    {aiTiming,    4886,  "source terminal of the reference clock",  kOmitted},
    {aiTiming,    4885,  "rate of the reference clock, in Hz",      kOmitted},
    {aiTiming,    8814,  "terminals that get the reference clock",  kOmitted},
    {aiTiming,    4864,  "finite, continuous or single point",      10123, oneOf(10178, 10123)},
    {aoTiming,    4886,  "source terminal of the reference clock",  kOmitted},
    {aoTiming,    4885,  "rate of the reference clock, in Hz",      kOmitted},
    {aoTiming,    8814,  "terminals that get the reference clock",  kOmitted},
    {aoTiming,    4864,  "finite, continuous or single point",      10123, oneOf(10178, 10123)},
    {aiChannel,   6177,  "data transfer: mechanism",                10264, oneOf(12590, 10264)},
    {aiChannel,   6284,  "whether reads are memory-mapped",         0u,    oneOf(0u)},
    {aiChannel,   12288, "USB transfer: number of requests",        4u,    between(1u, 16u)},
    {aoChannel,   6287,  "whether updates are memory-mapped",       0u,    oneOf(0u)},
    {aoChannel,   12289, "USB transfer: number of requests",        4u,    between(1u, 16u)},
    {aoChannel,   308,   "data transfer: mechanism",                10264, oneOf(12590, 10264)},
    {cdioTiming,  4864,  "finite, continuous or single point",      10123, oneOf(10178, 10123)},
    {cdioChannel, 8803,  "input transfer: mechanism",               10264, oneOf(12590, 10264)},
    {cdioChannel, 8806,  "output transfer: mechanism",              10264, oneOf(12590, 10264)},
    {cdioChannel, 12290, "USB input transfer: number of requests",  4u,    between(1u, 16u)},
    {cdioChannel, 12291, "USB output transfer: number of requests", 4u,    between(1u, 16u)},
};

constexpr tChange kAnalogTriggers[]{
    {aiTiming, 5011, "start trigger: type",     10230, oneOf(10099, 10103, 10150, 10230)},
    {aiTiming, 5145, "reference trigger: type", 10230, oneOf(10099, 10103, 10150, 10230)},
    {aiTiming, 4966, "pause trigger: type",     10230, oneOf(10101, 10103, 10152, 10230)},
    {aoTiming, 5011, "start trigger: type",     10230, oneOf(10099, 10103, 10150, 10230)},
    {aoTiming, 4966, "pause trigger: type",     10230, oneOf(10101, 10103, 10152, 10230)},
};

template <i32 rate, u32 divisor> constexpr tChange kConvertClock[]{
    {aiTiming, 6216, "rate of the convert clock, in Hz",      double(rate), between(kJustAboveZero, 1e7)},
    {aiTiming, 4917, "divisor of the convert clock timebase", divisor,      between(2u, 4294967295u)},
};

constexpr tChange kSevenInputRanges[]{
    {aiChannel, 6166, "input range: lower limit", -10.0, oneOf(-10.0, -5.0, -2.0, -1.0, -0.5, -0.2, -0.1)},
    {aiChannel, 6165, "input range: upper limit", 10.0,  oneOf(0.1, 0.2, 0.5, 1.0, 2.0, 5.0, 10.0)},
};

// What the input takes follows from the resistor that the current flows through.
constexpr tChange kCurrentInputs[]{
    {aiChannel, 6166, "input range: lower limit", -10.0, kAnyNumber},
    {aiChannel, 6165, "input range: upper limit", 10.0,  kAnyNumber},
};

constexpr tChange kEighteenBits[]{
    {aiDevice,  8970, "input FIFO: samples per channel",                   2047ul,  between(0ul, 2047ul)},
    {aiChannel, 6146, "filter: on or off",                                 0u},
    {aiChannel, 6147, "filter: cutoff, in Hz",                             40000.0, oneOf(40000.0)},
    {aiChannel, 5989, "resolution",                                        18.0,    oneOf(18.0)},
    {aiChannel, 8922, "bits of a raw sample",                              32u,     oneOf(32u)},
    {aiChannel, 8972, "data transfer: samples in the FIFO that start one", 256u,    between(6u, 2047u)},
};

constexpr tChange kExternalReference[]{
    {aoChannel, 6190, "output range: upper limit",               10.0,  between(-11.0, 11.0)},
    {aoChannel, 6189, "output range: lower limit",               -10.0, between(-11.0, 11.0)},
    {aoChannel, 6194, "reference: value, in volts",              5.5,   between(0.0, 11.0)},
    {aoChannel, 306,  "reference: internal or external",         10200, oneOf(10200, 10167)},
    {aoChannel, 8786, "reference: terminal of the external one", u"ATXF0"},
};

constexpr tChange kExternalOffset[]{
    {aoChannel, 8789, "offset: value, in volts",              0.0,   between(-11.0, 11.0)},
    {aoChannel, 8787, "offset: internal or external",         10200, oneOf(10200, 10167)},
    {aoChannel, 8788, "offset: terminal of the external one", u"ATXF0"},
};

constexpr tChange kCurrentOutputs[]{
    {aoChannel, 4360, "voltage or current",        10134, oneOf(10134)},
    {aoChannel, 6190, "output range: upper limit", 0.02,  between(0.0, 0.02)},
    {aoChannel, 6189, "output range: lower limit", 0.0,   between(0.0, 0.02)},
};

constexpr tChange kFiveVolts[]{
    {aiTiming,  4932, "rate of the sample clock, in Hz",                1000.0,  between(0.004656612874161595, 6666666.67)},
    {aiTiming,  6216, "rate of the convert clock, in Hz",               33333.3, between(kJustAboveZero, 1e7)},
    {aiTiming,  4917, "divisor of the convert clock timebase",          600u,    between(2u, 4294967295u)},
    {aiChannel, 6110, "lowest value expected",                          -5.0,    kAnyNumber},
    {aiChannel, 6109, "highest value expected",                         5.0,     kAnyNumber},
    {aiChannel, 6166, "input range: lower limit",                       -5.0,    oneOf(-5.0, -1.0, -0.2)},
    {aiChannel, 6165, "input range: upper limit",                       5.0,     oneOf(0.2, 1.0, 5.0)},
    {aiChannel, 8901, "chosen input range: lower limit",                -5.0,    oneOf(-5.0)},
    {aiChannel, 8902, "chosen input range: upper limit",                5.0,     oneOf(5.0)},
    {aiChannel, 9048, "not used",                                       0u},
    {aoDevice,  8971, "output FIFO: samples per channel",               0ul,     between(1ul, 0ul)},
    {aoChannel, 6202, "whether samples stay in the board's own memory", 0u,      oneOf(0u)},
    {aoChannel, 6287, "whether updates are memory-mapped",              0u,      oneOf(0u)},
    {aoChannel, 6204, "data transfer: when the board asks for it",      10235,   oneOf(10235)},
    {aoChannel, 308,  "data transfer: mechanism",                       10264,   oneOf(10264)},
    {aoChannel, 6190, "output range: upper limit",                      5.0,     between(-5.0, 5.0)},
    {aoChannel, 6189, "output range: lower limit",                      -5.0,    between(-5.0, 5.0)},
    {aoChannel, 6194, "reference: value, in volts",                     5.0,     between(0.0, 5.0)},
};
// clang-format on

}

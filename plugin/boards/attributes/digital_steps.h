#pragma once
// The attributes of clocked digital input and output.

#include "plugin/boards/attributes/step.h"

namespace nZVQLX100 {

// clang-format off
constexpr tStep kDigitalDeviceSteps[]{
    {6252, "input buffer: samples",                                0ul},
    {8970, "input FIFO: samples",                                  2047ul, oneOf(2047ul)},
    {4625, "input buffer: whether unread samples are overwritten", 10159,  oneOf(10252, 10159)},
    {6253, "output buffer: samples",                               0ul},
    {8971, "output FIFO: samples",                                 2047ul, oneOf(2047ul)},
    {5203, "output buffer: whether old samples are put out again", 10097,  oneOf(10097, 10158, 10381)},
    {8754, "input: how a read waits",                              12547,  oneOf(12524, 12525, 12547)},
    {8880, "input: sleep while waiting, in seconds",               0.001,  between(0.0, 4294967.295)},
    {8881, "output: how a write waits",                            12547,  oneOf(12524, 12525, 12547)},
    {8882, "output: sleep while waiting, in seconds",              0.001,  between(0.0, 4294967.295)},
};

constexpr tStep kDigitalTimingSteps[]{
    {4935,  "what times the samples",                          10390,  oneOf(10388, 10390, 12504)},
    {4864,  "finite, continuous or single point",              10123,  oneOf(10178, 10123, 12522)},
    {4880,  "samples per channel",                             1000ul},
    {4932,  "rate of the sample clock, in Hz",                 1000.0, between(0.0, 2e7)},
    {6226,  "source terminal of the sample clock",             u""},
    {4865,  "edge of the sample clock",                        10280,  oneOf(10280, 10171)},
    {5731,  "terminals that get the sample clock",             kEmptyText},
    {8980,  "input transfers: samples in a block; 0 for any",  0ul},
    {8981,  "output transfers: samples in a block; 0 for any", 0ul},
    {12540, "not used",                                        0u},
    {8783,  "not used",                                        12487,  oneOf(12511, 12487)},
    {8784,  "change detection: linked pulse",                  4294967295u},
    {8596,  "change detection: whether changes were lost",     0u,     oneOf(1u)},
    {8597,  "change detection: first list of lines to watch",  kEmptyText},
    {8598,  "change detection: second list of lines to watch", kEmptyText},
    {8599,  "change detection: terminals that get the event",  kEmptyText},
};

constexpr tStep kDigitalChannelSteps[]{
    {8803,  "input transfer: mechanism",                              10264,  oneOf(10054, 10204, 10264)},
    {8806,  "output transfer: mechanism",                             10264,  oneOf(10054, 10204, 10264)},
    {8804,  "input transfer: when the board asks for it",             10241,  oneOf(10241, 10237)},
    {8807,  "output transfer: when the board asks for it",            10242,  oneOf(10242, 10239)},
    {8805,  "output: whether samples stay in the board's own memory", 0u},
    {10896, "USB input transfer: size of a request",                  32768u, between(1024u, 524288u)},
    {10897, "USB output transfer: size of a request",                 32768u, between(1024u, 524288u)},
    {12290, "USB input transfer: number of requests",                 0u,     between(0u, 0u)},
    {12291, "USB output transfer: number of requests",                0u,     between(0u, 0u)},
};
// clang-format on

}

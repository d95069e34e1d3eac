#include "plugin/boards/attributes/fixed_lists.h"

#include "plugin/boards/attributes/set_defaults.h"

namespace nZVQLX100 {
namespace {

using nZVMEL200::iAttributeProvider;

// clang-format off
constexpr tStep kFrequencyChannel[]{
    {6271,  "kind of channel",                             10132,      oneOf(10132)},
    {6438,  "not used",                                    u""},
    {6325,  "what the counter puts out",                   10119,      oneOf(10119)},
};
// In the order of tFrequencyTerminal.
constexpr tStep kFrequencyTerminals[]{
    {6369,  "output terminal",                             u"TXF14"},
    {6369,  "output terminal",                             u"TXF6"},
    {6369,  "output terminal",                             u"TXF8"},
    {6369,  "output terminal",                             u"TXF5"},
    {6369,  "output terminal",                             u""},
};
constexpr tStep kFrequencySignal[]{
    {4464,  "level while idle",                            10214,      oneOf(10214)},
    {6357,  "unit of the frequency",                       10373,      oneOf(10373)},
    {4472,  "frequency, in Hz",                            1e7,        between(0.0, 1e7)},
    {4470,  "duty cycle",                                  0.5,        oneOf(0.5)},
    {665,   "delay before the first pulse, in seconds",    0.0,        oneOf(0.0)},
};

constexpr tStep kFrequencyTiming[]{
    {4935,  "what times the samples",                      10451,      oneOf(10451)},
    {4864,  "finite, continuous or single point",          10123,      oneOf(10123)},
    {4880,  "samples per channel",                         1000ul},
};
constexpr tStep kFrequencyReferenceClock[]{
    {8814,  "terminals that get the reference clock",      kEmptyText},
    {4885,  "rate of the reference clock, in Hz",          1e7,        oneOf(1e7, 2e7)},
    {4886,  "source terminal of the reference clock",      u"None"},
};

constexpr tStep kMultimeterChannel[]{
    {1685,  "what is measured",                            10322,      oneOf(10134, 10351, 10278, 10301, 10302, 10303, 10322, 10350)},
    {4247,  "terminal configuration",                      10106,      oneOf(10106)},
    {100,   "coupling",                                    10050},
    {6438,  "not used",                                    u""},
    {6271,  "kind of channel",                             10100,      oneOf(10100)},
    {6110,  "lowest value expected",                       -10.0,      kAnyNumber},
    {6109,  "highest value expected",                      10.0,       kAnyNumber},
    {6166,  "input range: lower limit",                    -10.0,      kAnyNumber},
    {6165,  "input range: upper limit",                    10.0,       kAnyNumber},
    {5988,  "unit of the resolution",                      10109,      oneOf(10109)},
    {5989,  "resolution",                                  24.0,       oneOf(24.0)},
    {8922,  "bits of a raw sample",                        32u,        oneOf(32u)},
    {80,    "justification of raw samples",                10279,      oneOf(10279)},
    {6177,  "data transfer: mechanism",                    10264,      oneOf(10264)},
    {6284,  "whether reads are memory-mapped",             0u,         oneOf(0u)},
    {8586,  "whether the channel is in the scan",          1u},
    {8552,  "settling time of the track and hold",         0.0,        kAnyNumber},
    {9048,  "not used",                                    0u},
    {8600,  "input ranges: name of external channel",      u"",        oneOf(u"")},
    {6436,  "class that gives the ranges of the sensor",   u"nZVQLX100::nDMMSensor::tSensorChannelARI", oneOf(u"nZVQLX100::nDMMSensor::tSensorChannelARI")},
    {6132,  "excitation: source",                          10230,      oneOf(10230, 10200)},
    {6133,  "excitation: value",                           0.0,        kAnyNumber},
    {6134,  "excitation: voltage or current",              10134,      oneOf(10134)},
};

constexpr tStep kGeneratorChannel[]{
    {6286,  "terminal configuration",                      10083,      oneOf(10083)},
    {6271,  "kind of channel",                             10102,      oneOf(10102)},
    {4360,  "what is put out",                             14750,      oneOf(14750)},
    {4484,  "unit of the output",                          10348,      oneOf(10348)},
    {6438,  "not used",                                    u""},
    {4486,  "highest value expected",                      5.0,        between(-5.0, 5.0)},
    {6187,  "unit of the resolution",                      10109,      oneOf(10109)},
    {6188,  "resolution",                                  10.0,       oneOf(10.0)},
    {4487,  "lowest value expected",                       -5.0,       between(-5.0, 5.0)},
    {10778, "amplitude, in volts",                         5.0,        grid(0.0, 5.0, 10.0 / 1024)},
    {10779, "offset, in volts",                            0.0,        grid(-5.0, 5.0, 10.0 / 1024)},
    {10780, "duty cycle",                                  0.5,        between(0.0, 1.0)},
    {10857, "amplitude, as the board's code",              0u,         between(0u, 1023u)},
    {10859, "offset, as the board's code",                 0u,         between(0u, 1023u)},
    {10858, "duty cycle, as the board's code",             0u,         between(0u, 1023u)},
    {10777, "frequency, in Hz",                            1000.0,     kAnyNumber},
    {10776, "form of the wave",                            14751,      oneOf(14751, 14752, 14753)},
    {10786, "modulation",                                  10230,      oneOf(10230, 14756, 14757)},
};

constexpr tStep kSupplyChannel[]{
    {6286,  "terminal configuration",                      10083,      oneOf(10083)},
    {6438,  "not used",                                    u""},
    {6271,  "kind of channel",                             10102,      oneOf(10102)},
    {4487,  "lowest value expected",                       0.0,        kAnyNumber},
    {4486,  "highest value expected",                      0.0,        kAnyNumber},
    {4360,  "what is put out",                             10322,      oneOf(10322)},
    {4484,  "unit of the output",                          10348,      oneOf(10348)},
};
constexpr tStep kPositiveSupply[]{
    {6189,  "output range: lower limit",                   0.0,        oneOf(0.0)},
    {6190,  "output range: upper limit",                   12.0,       oneOf(12.0)},
};
constexpr tStep kNegativeSupply[]{
    {6189,  "output range: lower limit",                   -12.0,      oneOf(-12.0)},
    {6190,  "output range: upper limit",                   0.0,        oneOf(0.0)},
};
constexpr tStep kSupplyResolution[]{
    {6187,  "unit of the resolution",                      10109,      oneOf(10109)},
    {6188,  "resolution",                                  10.0,       oneOf(10.0)},
};

constexpr tStep kScopeTiming[]{
    {4935,  "what times the samples",                      10390,      oneOf(10388)}, // not in its range: 10390 refuses triggers
    {4865,  "edge of the sample clock",                    10280,      oneOf(10280)},
    {6226,  "source terminal of the sample clock",         u"",        oneOf(u"", u"OnboardClock")},
    {5145,  "reference trigger: type",                     10230,      oneOf(10099, 10103, 10150, 10401, 10230)},
    {5011,  "start trigger: type",                         10230,      oneOf(10150, 10401, 10230)},
    {4864,  "finite, continuous or single point",          10178,      oneOf(10178)},
    {11969, "switch of the lab board",                     0u,         oneOf(1u, 0u)},
    {11970, "flag read from the running device",           0u,         oneOf(1u, 0u)},
    {8904,  "highest sample rate, in Hz",                  0.0,        kAnyNumber},
};
constexpr tStep kScopeChannel[]{
    {6438,  "not used",                                    u""},
    {6271,  "kind of channel",                             10100,      oneOf(10100)},
    {1685,  "what is measured",                            10322,      oneOf(10322)},
    {6146,  "filter: on or off",                           1u,         oneOf(1u, 0u)},
    {6147,  "filter: cutoff, in Hz",                       2e7,        oneOf(2e7)},
    {10888, "attenuation of the probe",                    1.0,        atLeast(1.0)},
};
constexpr tStep kScopeDevice[]{
    {6252,  "input buffer: samples",                       16384ul,    oneOf(16384ul)},
};
// clang-format on

}

void initFreqOutChannelAttributes(tFrequencyTerminal terminal, iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kFrequencyChannel, attributes, status);
    setDefaults({&kFrequencyTerminals[static_cast<std::size_t>(terminal)], 1}, attributes, status);
    setDefaults(kFrequencySignal, attributes, status);
}

void initFreqOutTimingAttributes(iAttributeProvider& attributes, tStatus2& status) {
    initializeFrequencyOutputTimingAttributes(attributes, status);
    setDefaults(kFrequencyReferenceClock, attributes, status);
}

void initializeFrequencyOutputTimingAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kFrequencyTiming, attributes, status);
}

void initializeDMMChannelAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kMultimeterChannel, attributes, status);
}

void initializeFunctionGeneratorChannelAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kGeneratorChannel, attributes, status);
}

void initializePositiveSupplyChannelAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kSupplyChannel, attributes, status);
    setDefaults(kPositiveSupply, attributes, status);
    setDefaults(kSupplyResolution, attributes, status);
}

void initializeNegativeSupplyChannelAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kSupplyChannel, attributes, status);
    setDefaults(kNegativeSupply, attributes, status);
    setDefaults(kSupplyResolution, attributes, status);
}

void initializeScopeTimingAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kScopeTiming, attributes, status);
}

void initializeScopeChannelAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kScopeChannel, attributes, status);
}

void initializeScopeDeviceAttributes(iAttributeProvider& attributes, tStatus2& status) {
    setDefaults(kScopeDevice, attributes, status);
}

}

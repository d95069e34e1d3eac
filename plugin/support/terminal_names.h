#pragma once
// Names of terminals, clocks and internal channels, as routes and attributes hold them.

#include <string_view>

// clang-format off
namespace nTerminals {

// clocks and timebases
constexpr std::u16string_view
    k100kHzTimebase         = u"100kHzTimebase",
    k20MHzTimebase          = u"20MHzTimebase",
    k80MHzTimebase          = u"80MHzTimebase",
    k100MHzTimebase         = u"100MHzTimebase",
    kMasterTimebase         = u"MasterTimebase",
    k10MHzRefClock          = u"10MHzRefClock",
    k20MHzRefClock          = u"20MHzRefClock",
    kRefClock               = u"RefClock",
    kRefClockRate           = u"RefClockRate",
    kPXIClock10             = u"PXI_Clk10",
    kFrequencyOutput        = u"FrequencyOutput";

// what stands in place of a terminal
constexpr std::u16string_view
    kHigh                   = u"High",
    kLow                    = u"Low",
    kSoftware               = u"Software",
    kNone                   = u"None",
    kDash                   = u"-";

constexpr std::u16string_view
    kAIConvertClock         = u"ai/ConvertClock",
    kAIConvertClockTimebase = u"ai/ConvertClockTimebase",
    kAIHoldCompleteEvent    = u"ai/HoldCompleteEvent",
    kAIPauseTrigger         = u"ai/PauseTrigger",
    kAIReferenceTrigger     = u"ai/ReferenceTrigger",
    kAISampleClock          = u"ai/SampleClock",
    kAISampleClockTimebase  = u"ai/SampleClockTimebase",
    kAISampleEnd            = u"ai/SampleEnd",
    kAISamplePulse          = u"ai/SamplePulse",
    kAISampleStart          = u"ai/SampleStart",
    kAISampleStop           = u"ai/SampleStop",
    kAIScanInProgress       = u"ai/ScanInProgress",
    kAIStartTrigger         = u"ai/StartTrigger",
    kAOPauseTrigger         = u"ao/PauseTrigger",
    kAOSampleClock          = u"ao/SampleClock",
    kAOSampleClockTimebase  = u"ao/SampleClockTimebase",
    kAOStartTrigger         = u"ao/StartTrigger",
    kDISampleClock          = u"di/SampleClock",
    kDOSampleClock          = u"do/SampleClock",
    kChangeDetectionEvent   = u"ChangeDetectionEvent",
    kAnalogComparisonEvent  = u"AnalogComparisonEvent",
    kAnalogTrigger0         = u"ATXF0",
    kAnalogTrigger1         = u"ATXF1";

// channels inside a board
constexpr std::u16string_view
    kExternalChannel        = u"_external_channel",
    kColdJunction           = u"_cjtemp",
    kGroundAgainstGround    = u"_aignd_vs_aignd";

// inside the lab board
constexpr std::u16string_view
    kLabAnalyzerShunt       = u"Harlo2/AnalyzerShunt",
    kLabNoShunt             = u"Harlo2/NoShunt",
    kLabShuntA              = u"Harlo2/ShuntA",
    kLabShuntB              = u"Harlo2/ShuntB",
    kLabGenerator           = u"Harlo2/ao0_and_fgen",
    kLabGeneratorInternal   = u"Harlo2/ao0_and_fgen_internal",
    kLabGeneratorConnector  = u"Harlo2/fgenBNC",
    kLabGeneratorImpedance  = u"Harlo2/_fgenImpedance";

}
// clang-format on

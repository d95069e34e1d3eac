#pragma once
// The analog inputs and outputs of all boards: one profile for each distinct set of values.

#include "plugin/boards/analog_input.h"
#include "plugin/boards/analog_output.h"
#include "plugin/boards/input_ranges.h"

namespace nBoards {

inline constexpr double kNoOffset[]{0.0}, kOffsets[]{0.0, 5.0};
inline constexpr double kBasicReferences[]{5.0}, kGoodReferences[]{10.0}, kBetterReferences[]{5.0, 10.0},
    kBestReferences[]{1.0, 2.0, 5.0, 10.0};
inline constexpr double kFilterCutoffs[]{40000.0};

// Not inline: in builds with sanitizers, g++ cannot say at compile time that the address of an inline constant is not
// null.
// clang-format off
constexpr tAnalogInput
    kBasicInput      {.ranges = kThreeRanges, .sameChannelTicks = 100, .nextChannelTicks = 600, .lowest = -5.0, .highest = 5.0},
    kGoodInput       {.ranges = kFourRanges},
    kFasterInput     {.ranges = kFourRanges,  .sameChannelTicks = 50, .nextChannelTicks = 50},
    kEightInputs     {.ranges = kFourRanges,  .pairDistance = 4},
    kCurrentInputs   {.ranges = kFourRanges,  .shunt = 50.0},
    kBetterInput     {.ranges = kSevenRanges, .sameChannelTicks = 16, .nextChannelTicks = 20, .hasAnalogTrigger = true},
    kBetterManyInputs{.ranges = kSevenRanges, .sameChannelTicks = 16, .nextChannelTicks = 26, .hasAnalogTrigger = true},
    kBestInput       {.ranges = kSevenRanges, .bits = 18, .sameChannelTicks = 30, .nextChannelTicks = 40, .fifoBytes = 8188, .sampleBytes = 4,
                      .filterCutoffs = kFilterCutoffs, .filteredRate = 20000.0, .hasAnalogTrigger = true};

constexpr tAnalogOutput
    kBasicOutput  {.references = kBasicReferences,  .offsets = kNoOffset, .lowest = -5.0, .highest = 5.0,
                   .dacKind = tDACKind::offsetBinary, .fifoSamples = 0, .granularity = 0, .smallestDivisor = 0, .shortestInterval = 0},
    kGoodOutput   {.references = kGoodReferences,   .offsets = kNoOffset},
    kCurrentOutput{.references = kGoodReferences,   .offsets = kNoOffset, .lowest = 0.0, .highest = 0.02, .isCurrent = true,
                   .isUnipolar = true, .isBipolar = false, .fixedRange = tOutputInterval{0.0, 0.02}},
    kTolvoOutput  {.references = kGoodReferences,   .offsets = kNoOffset, .shortestInterval = 40},
    kSorvathOutput{.references = kGoodReferences,   .offsets = kNoOffset, .shortestInterval = 80},
    kBetterOutput {.references = kBetterReferences, .offsets = kNoOffset, .externalReference = 11.0, .shortestInterval = 20},
    kLabOutput    {.references = kBetterReferences, .offsets = kNoOffset, .shortestInterval = 20},
    kBestOutput   {.references = kBestReferences,   .offsets = kOffsets,  .externalReference = 11.0, .shortestInterval = 20};

constexpr tOutputPath
    kPlugInOutputPath{
        .timingExpert     = "nZVQLX100::tAOTimingExpert",
        .dac              = "nZVQLR100::tBaseAO_DACSupervisor",
        .timingController = "nZVQLR100::tBaseAOTimingControllerSupervisor",
        .memoryMapped     = "nZVQLR100::tGenericAOMemoryMappedSupervisor<nZVQLP100::tTarskAOMemoryMappedWriter>",
        .groundReference  = "nZVQLR100::tBaseAOGroundRefSupervisor",
        .fifo             = "nZVQLR100::tBaseAO_FIFOSupervisor",
        .dacTransfer      = "nZVQLR100::tBaseAO_DACTransferSupervisor",
        .isMemoryMappedByDefault = true},
    kUnclockedOutputPath = [] {
        tOutputPath path = kPlugInOutputPath;
        path.memoryMapped = {};
        path.bufferedMechanism = tOutputPath::tMechanism::none;
        path.isMemoryMappedByDefault = false;
        return path;
    }(),
    kUSBOutputPath{
        .timingExpert      = "nZVQLX100::tAORefactorTimingExpert",
        .dac               = "nZVQLR100::tAO_DACSupervisor",
        .timingController  = "nZVQLR100::tAOTimingControllerSupervisor",
        .immediateTransfer = "nZVQLR100::tAOImmedTransferSupervisor",
        .dmaTransfer       = "nZVQLR100::tNessardAOBulkTransferSupervisor",
        .immediateTransferFactory = "nZVQLR100::tAOImmedTransferPrimitiveFactory",
        .bufferedMechanism = tOutputPath::tMechanism::usb,
        .usbRequests       = 4};
// clang-format on

}

#pragma once
// What a board's analog input can do.

#include "framework/values/si_range.h"
#include "plugin/boards/conditioning.h"
#include "plugin/boards/range_constraints.h"

#include <string_view>

namespace nBoards {

struct tAnalogInput {
    std::span<const tSIRange> ranges;                   // widest first
    std::span<const tRangeConstraint> constraints = {}; // so far every channel of a board has all its ranges
    u32 bits = 16;
    // The shortest time from one conversion to the next, in ticks of the timebase: on one channel, and when the
    // multiplexer switches between several.
    u32 sameChannelTicks = 80, nextChannelTicks = 80;
    u32 fifoBytes = 8190, sampleBytes = 2;
    u32 pairDistance = 8;                  // how far the second terminal of a differential pair lies behind the first
    double lowest = -10.0, highest = 10.0; // volts
    double shunt = 0.0;                    // ohms; what is measured is the current through it
    std::span<const double> filterCutoffs = {}; // Hz; empty when there is no filter
    double filteredRate = 0.0;                  // conversions a second while the filter is on
    bool hasAnalogTrigger = false;
    bool needsReset = false;           // the converter starts only after a reset; no board so far
    bool hasTransferThreshold = false; // users say how many samples in the FIFO start a transfer; no board so far
    tConditioning conditioning = {};
};

// The classes that run analog-input tasks, made by name. What a board has no use for is empty.
struct tInputSupervisors {
    std::string_view dmaTransfer; // over USB: in bulk
    std::string_view immediateTransfer, immediateDMATransfer = {}, interruptTransfer = {}, waitForNextSampleClock = {};
    std::string_view adc = "nZVQLR100::tBaseAI_ADCSupervisor";
    std::string_view fifo = "nZVQLR100::tBaseAIDeviceFIFOSupervisor";
    std::string_view scanningFrontEnd = "nZVQLR100::tBaseAIScanningFrontEndSupervisor";
    std::string_view subsystem = "nZVQLR100::tBaseAISubsystemSupervisor";
    std::string_view timingController = "nZVQLR100::tBaseAITimingControllerSupervisor";
    std::string_view timingExpert = "nZVQLX100::tAIConversionLevelTimingExpert";
    std::string_view outputRouteExpert = "nZVQLX100::tSampleOutputRouteExpert";
};

// These values are the same on every board.
constexpr u32 kScanListCapacity = 4095;
constexpr u32 kLargestInputDivisor = 4294967295;
constexpr double kLargestShuntCurrent = 0.02; // amperes, both ways

}

#pragma once
// What a board's analog output can do, and how its samples get there.

#include "framework/types.h"

#include <optional>
#include <span>
#include <string_view>

namespace nBoards {

// An interval of volts, or of amperes.
struct tOutputInterval {
    double low = 0.0, high = 0.0;

    friend bool operator==(const tOutputInterval&, const tOutputInterval&) = default;
};

// Whether the highest value is taken one code below the end of the range.
enum class tOutputScalingMode : u32 { wholeRange = 0, belowFullScale = 1 };
enum class tDACKind : u32 { twosComplement = 0, offsetBinary = 1 };

struct tAnalogOutput {
    std::span<const double> references, offsets; // volts, ascending
    double lowest = -10.0, highest = 10.0;       // volts, or amperes: the limits of the ranges and of the values
    bool isCurrent = false;                      // puts out currents
    bool isUnipolar = false, isBipolar = true;   // which kinds of ranges it has
    double unipolarLow = 0.0;
    std::optional<tOutputInterval> fixedRange = {}; // whatever the reference is
    std::optional<tOutputInterval> audioRange = {}; // the fixed range of the channels "audioOut..."
    double externalReference = 0.0;                 // volts that a terminal may give in place of a reference, both ways
    tOutputInterval externalOffset = {};            // volts that a terminal may give as an offset
    tOutputScalingMode scalingMode = tOutputScalingMode::wholeRange;
    tDACKind dacKind = tDACKind::twosComplement;
    u32 fifoSamples = 8191;
    u32 granularity = 1;       // samples that are transferred at once; 0 without a FIFO
    u32 smallestDivisor = 2;   // of the timebase; 0 when the output has no clock
    u32 shortestInterval = 24; // between updates, in ticks of the timebase
    bool changesRateWhileRunning = true;
    bool needsConsecutiveChannels = false;

    constexpr bool hasClock() const { return smallestDivisor != 0; }
};

// The classes that serve the output of one generation of boards, empty where it has none, and what its bus allows.
struct tOutputPath {
    enum class tMechanism : u32 { dma = 0, interrupts = 1, usb = 2, none = 3 };

    std::string_view timingExpert;
    // supervisors
    std::string_view dac, timingController;
    std::string_view memoryMapped = {}, groundReference = {}, fifo = {}, dacTransfer = {};
    std::string_view waitForNextSampleClock = {}, immediateTransfer = {}, interruptTransfer = {}, dmaTransfer = {};
    // the classes that the supervisors create
    std::string_view immediateTransferFactory = {}, interruptTransferPrimitive = {};

    tMechanism bufferedMechanism = tMechanism::dma; // unless the user chooses one
    bool isMemoryMappedByDefault = false;
    bool mapsMemoryWithBuffer = false, mapsMemoryWithSinglePoint = false;
    std::optional<u32> usbRequests = {}; // at a time, unless the user chooses
};

// These values are the same on every board.
constexpr u32 kOutputBits = 16, kOutputSampleBytes = 2;
constexpr u32 kLargestOutputDivisor = 4294967295;
constexpr u32 kFewestUpdates = 2, kUpdatesPerBlock = 4294967295, kMostUpdateBlocks = 4294967295;
constexpr u32 kShortestOutputDelay = 2, kLongestOutputDelay = 4294967295; // after the start trigger, in ticks

}

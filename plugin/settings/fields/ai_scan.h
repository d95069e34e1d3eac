#pragma once
// The analog-input path of a board below the transfer: the subsystem, the front end with its scan list, and the ADC.

#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"
#include "framework/values/si_range.h"

namespace nZVQLR100 {

struct tAICouplingCode {
    static constexpr i32 kDC = 0, kAC = 1;
};

// A channel of the scan, or a group of channels that are set alike.
struct tAIScanListEntry {
    u32 lastEntry = 0;
    u32 reserved2 = 0;
    u32 scanWord = 0;
    tSIRange range{{-10}, {10}};
    i32 secondTerminal = 0, firstTerminal = 257;
    i32 couplingCode = tAICouplingCode::kDC;
    u32 terminalOption = 0;
    u32 filterIndex = 0; // from 1; 0 is no filter
    u32 autoZeroCode = 0;
    u32 reserved11 = 0;
    i32 firstBridgeWord = 4;
    u32 secondBridgeWord = 0, thirdBridgeWord = 0;
    u32 reserved15 = 0;
    tSIValueOfKind excitation;
    i32 terminalCode = 42;
    i32 resistanceCode = 0;
    std::vector<u32> words;

    template <class List> void external(List& list) {
        list(lastEntry, reserved2, scanWord, range, secondTerminal, firstTerminal, couplingCode, terminalOption,
             filterIndex, autoZeroCode, reserved11, firstBridgeWord, secondBridgeWord, thirdBridgeWord, reserved15,
             excitation, terminalCode, resistanceCode, words);
    }
};

struct tAIScanListConfiguration {
    std::vector<tAIScanListEntry> entries;
    i32 adcTimingMode = 0;
    u32 minimumConversionPeriod = 0; // in nanoseconds
    u32 word3 = 0, word4 = 0;

    template <class List> void external(List& list) {
        list(entries, adcTimingMode, minimumConversionPeriod, word3, word4);
    }
};

struct tAIScanningFrontEndFields {
    tAIScanListConfiguration scanList;
    tGeneralIdentifier identifier;
    std::array<u32, 5> blockWords{0, 1, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF};

    template <class List> void external(List& list) {
        list(scanList);
        list(identifier, blockWords);
    }
};

// Requests to the front end of a committed task: the number of an entry, then the new range or both terminals. The
// answer is 1. They count from the next scan on.
constexpr u32 kChangeRange = 0x1007, kChangeTerminals = 0x1008;

// How the samples leave the board.
struct tAITransferCode {
    static constexpr i32 kNotSet = -1;
    static constexpr i32 kImmediate = 0, kImmediateDMA = 2; // without a buffer
    static constexpr i32 kInterrupts = 1, kDMA = 3;         // into a buffer
};

struct tAISubsystemFields {
    i32 transferMechanism = tAITransferCode::kNotSet;
    tGeneralIdentifier identifier;
    u32 sampleClockStart = 1; // the sample clock starts the acquisition: no start trigger does

    template <class List> void external(List& list) { list(transferMechanism, identifier, sampleClockStart); }
};

struct tAI_ADCFields {
    tGeneralIdentifier identifier;
    u32 adcWord = 0xFFFFFFFF;

    template <class List> void external(List& list) { list(identifier, adcWord); }
};

}

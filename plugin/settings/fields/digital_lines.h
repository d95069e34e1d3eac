#pragma once
// Functions of single lines: change detection, input filters and the frequency output.

#include "framework/runtime/identifiers.h"
#include "framework/runtime/settings.h"

namespace nZVQLR100 {

inline constexpr std::string_view kLineFilterSupervisorClass = "nZVQLR100::tTarskLineFilterSupervisor",
                                  kFrequencyOutputSupervisorClass = "nZVQLR100::tTarskFREQOUTSupervisor",
                                  kChangeDetectionSupervisorClass = "nZVQLR100::tChangeDetectionSupervisor";

// Asks the change detection whether a change of this run was lost; the answer is one word.
constexpr u32 kGetChangeOverflow = 256;

struct tChangeDetectionFields {
    static constexpr tFormRules kFormRules{.writesOnError = true, .readsOnError = true};

    u32 sourcePrimitiveID = kNoPrimitive; // delivers the lines
    u32 dmaPrimitiveID = kNoPrimitive;
    tGeneralIdentifier identifier;
    u32 streamWord = 0xFFFFFFFF;
    u32 risingMask = 0, fallingMask = 0; // a bit for each line of port 0
    u32 withTransfer = 0;                // the event clocks a buffered input; else the source is read at each change
    u32 sampleByteCount = 0;
    u32 finiteAcquisition = 0;
    u64 sampleCount = 0; // for each channel

    template <class List> void external(List& list) {
        list(sourcePrimitiveID, dmaPrimitiveID, streamWord, identifier, risingMask, fallingMask, withTransfer,
             sampleByteCount, finiteAcquisition, sampleCount);
    }
};

struct tTarskLineFilterEntry {
    static constexpr u32 kTXF = 0, kVRSB = 1;

    u32 lineNumber = 0;
    u32 filterCode = 0; // 0 no filter; pulses pass from 1: 125 ns, 2: 6.425 us, 3: 2.56 ms
    u32 lineKind = kTXF;

    template <class List> void external(List& list) { list(lineKind, lineNumber, filterCode); }
};

struct tTarskLineFilterFields {
    static constexpr tFormRules kFormRules{.baseFirst = true};

    tGeneralIdentifier identifier;
    std::vector<tTarskLineFilterEntry> filterEntries;

    template <class List> void external(List& list) { list(identifier, appended(filterEntries)); }
};

// The filters of one device as the key of a resource.
struct tTarskLineFilterKey {
    template <std::size_t count> static constexpr std::array<u32, count> unfiltered() {
        std::array<u32, count> codes{};
        codes.fill(4); // one more than the largest filter code
        return codes;
    }

    nZVORB100::tGUID deviceGUID;
    std::array<u32, 16> lineFilterCodesA = unfiltered<16>();
    std::array<u32, 8> lineFilterCodesB = unfiltered<8>();

    template <class List> void external(List& list) { list(deviceGUID, lineFilterCodesA, lineFilterCodesB); }
    u64 hash() const {
        u32 code = 0;
        for (const u32 word : lineFilterCodesA) code ^= word;
        for (const u32 word : lineFilterCodesB) code ^= word;
        return code;
    }
    friend bool operator==(const tTarskLineFilterKey&, const tTarskLineFilterKey&) = default;
};

struct tTarskFREQOUTPrimitiveFields {
    static constexpr tFormRules kFormRules{.baseFirst = true, .writesOnError = true, .readsOnError = true};

    tGeneralIdentifier identifier;
    u32 timebaseSelect = 0; // 0 half of the timebase, 1 a 200th of it
    u16 divisor = 1;        // 16 is stored as 0

    template <class List> void external(List& list) { list(identifier, timebaseSelect, divisor); }
};

}

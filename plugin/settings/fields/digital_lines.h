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

// The shortest pulse that a line's filter passes.
struct tLineFilterCode {
    static constexpr u32 kNoFilter = 0, k125Nanoseconds = 1, k6425Nanoseconds = 2, k2560Microseconds = 3, kCount = 4;
};

struct tTarskLineFilterEntry {
    static constexpr u32 kTXF = 0, kVRSB = 1;

    u32 lineNumber = 0;
    u32 filterCode = tLineFilterCode::kNoFilter;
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
        codes.fill(tLineFilterCode::kCount); // one more than the largest filter code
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
    static constexpr u32 kTimebaseBy2 = 0, kTimebaseBy200 = 1;
    static constexpr u16 kLargestDivisor = 16; // it is stored as 0

    tGeneralIdentifier identifier;
    u32 timebaseSelect = kTimebaseBy2;
    u16 divisor = 1;

    template <class List> void external(List& list) { list(identifier, timebaseSelect, divisor); }
};

}

#pragma once
// The lab board's multimeter: its ranges, and the program of its controller.

#include "framework/values/si_range.h"

#include <span>
#include <string_view>

namespace nBoards {

// What the multimeter measures. It stands in place of the unit of a range.
namespace nMultimeterFunction {
constexpr u16 kDCVolts = 1, kDCCurrent = 2, kACVolts = 3, kACCurrent = 4, kResistance = 5;
}

struct tMultimeterRange {
    tSIRange range;      // its unit is one of nMultimeterFunction
    tSIValue excitation; // the current that is sent through what is measured; 0 for none
    u32 code;            // chooses the range

    constexpr bool hasExcitation() const { return excitation.mantissa != 0; }
};

struct tDMMCaps {
    u32 bits = 24;
    std::span<const tMultimeterRange> ranges;

    // Finds the first entry whose range equals the given one by value. Raises kNoSuchEntry when no range is given, and
    // kUndefined when no entry matches.
    const tMultimeterRange* getRangeInfo(const tSIRange* wanted, bool withExcitation, tStatus2& status) const;
};

extern const tDMMCaps kLabMultimeter;

struct tDruvenFirmware {
    std::string_view name;
    std::span<const u32> words;
    u32 firstParameter, secondParameter, thirdParameter;
};

// The name is compared without regard to case. Raises kNoSuchEntry when there is none.
const tDruvenFirmware* findDruvenFirmware(std::string_view name, tStatus2& status);

}

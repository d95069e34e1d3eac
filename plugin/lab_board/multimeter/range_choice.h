#pragma once
// Which function and which range of the multimeter a measurement needs.

#include "framework/attributes/catalogue/analog_input.h"
#include "plugin/boards/multimeter.h"
#include "plugin/support/limits.h"

namespace nZVQLX100 {

// The functions of the multimeter. The unit tag of a range tells which function it belongs to.
enum class tMultimeterFunction : u16 { none, dcVolts, dcCurrent, acVolts, acCurrent, resistance };

tMultimeterFunction getMultimeterFunction(tUsageTypeAI measurement);

struct tMultimeterChoice {
    const tSIRange* range = nullptr; // the narrowest one that holds the signal; null when none does
    std::vector<tLimits> candidates; // the ends of all that could have been chosen, the widest one first
    tLimits reach{};                 // what the function can measure at all
};

// The signal is in the unit of the function. For plain voltages, ranges with an excitation count if and only if it is
// in use. Raises kUndefined when the measurement has no range.
tMultimeterChoice chooseMultimeterRange(const nBoards::tDMMCaps& caps, tUsageTypeAI measurement, bool isExcitationInUse,
                                        const tLimits& signal, tStatus2& status);

inline tLimits getEnds(const tSIRange& range) {
    return {siValueToDouble(range.minimum), siValueToDouble(range.maximum)};
}

}

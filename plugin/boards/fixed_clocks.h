#pragma once
// The clocks of boards and their chassis that have one rate each. A task that declares another rate for them is
// refused.

#include "framework/values/case_insensitive_string.h"
#include "plugin/support/terminal_names.h"

#include <algorithm>

namespace nBoards {

struct tFixedClock {
    std::u16string_view name;
    double rate;                    // Hz
    bool needsDeclaredRate = false; // digital tasks have to state it
    double tolerance = 1e-7;        // Hz
};

// clang-format off
inline constexpr tFixedClock kFixedClocks[]{
    {nTerminals::k100kHzTimebase, 1e5, true},
    {nTerminals::k10MHzRefClock,  1e7, true},
    {nTerminals::k20MHzTimebase,  2e7, true},
    {nTerminals::k80MHzTimebase,  8e7, true},
    {nTerminals::k100MHzTimebase, 1e8},
    {nTerminals::kMasterTimebase, 2e7},
    {nTerminals::kPXIClock10,     1e7, false, 1e4}, // of the chassis: a user may have measured it
};
// clang-format on

// Null for other terminals. The name of a device may stand in front.
inline const tFixedClock* findFixedClock(const tCaseInsensitiveBasicString& terminal) {
    const auto* const found =
        std::ranges::find_if(kFixedClocks, [&](const tFixedClock& clock) { return terminal.contains(clock.name); });
    return found != std::end(kFixedClocks) ? found : nullptr;
}

}

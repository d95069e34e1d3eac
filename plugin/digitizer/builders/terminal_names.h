#pragma once
// The terminals that a digitizer's clocks come from, and how their names are compared.

#include "plugin/digitizer/graph/settings_builder.h"
#include "plugin/settings/fields/digitizer/clocking.h"

namespace nZVHSDE4QLR100 {

using tClockScheme = nZVHSDR4QLR100::tClockingSettings::tClockScheme;

// The codes of `referenceClockSourceCode` and of the node `referenceClockKind`.
namespace nReferenceSource {

constexpr u32 kClockInput = 0, kBackplane10MHz = 1, kOscillator = 2, kNone = 4, kBackplane100MHz = 5, kBackplane = 6;

}

inline bool isNoTerminal(std::u16string_view name) {
    return name.empty() || compareCaseInsensitive(name, u"None") == 0;
}

// The onboard clock is also recognized by its full name, "/Dev1/OnboardClock".
inline bool isOnboardClock(std::u16string_view name, const nZVORB100::tGUID& device, iTerminalUtilities& terminals,
                           tStatus2& status) {
    return compareCaseInsensitive(terminals.resolve(name, device, status).name, u"OnboardClock") == 0;
}

// Without hardware, names are compared as texts; otherwise "TXF0" and "/Dev1/TXF0" are the same.
inline bool terminalNamesMatch(std::u16string_view first, std::u16string_view second,
                               const tDigitizerCapabilities& capabilities, const nZVORB100::tGUID& device,
                               iTerminalUtilities& terminals, tStatus2& status) {
    if (readCapability(capabilities.compareTerminalNamesDirectly, status))
        return compareCaseInsensitive(first, second) == 0;
    return terminals.isSameTerminal(first, second, device, status);
}

}

/*
 * Checks the configuration of a resistance measurement against those that the board offers for its
 * usage, and returns it unchanged as its code.
 */
#include "plugin/analog_input/channel/resistance.h"

#include <algorithm>

#include "framework/attributes/catalogue/analog_input.h"

namespace nZVQLX100 {

void tAIResistanceSubExpert::initialize(const tInputDevice& device, tQIOAttributeMap& attributes, tStatus2& status) {
    conditioning = &device.board.analogInput->conditioning;
    attributes.addAttribute(configuration, status);
}

i32 tAIResistanceSubExpert::compileResistance(tUsageTypeAI usage, tStatus2& status) const {
    if (status.isFatal()) return 0;
    // The board must have a front end for resistances, which isResistance tells.
    const auto& resistance = *conditioning->resistance;
    const u32 wanted = static_cast<u32>(configuration.getRequestedValue());
    if (usage != tUsageTypeAI::resistance && usage != tUsageTypeAI::resistance10301) {
        raise(status, kUndefined);
        return 0;
    }
    // Each of the two usages has its own list, so a configuration can be allowed for one and
    // refused for the other.
    const auto offered = usage == tUsageTypeAI::resistance ? resistance.ofResistance : resistance.ofResistance10301;
    if (std::ranges::count(offered, wanted)) return static_cast<i32>(wanted);
    tReport report = about(configuration.getID()).refused(tEnumValue(wanted));
    for (const u32 taken : offered) report.add(tReportKey::allowedValues, tEnumValue(taken));
    raise(status, kValueNotAllowed, report);
    return 0;
}

}

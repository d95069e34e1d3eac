#include "plugin/experts/triggers/atxf_analog_trigger_sub_expert.h"

#include "framework/status/report.h"
#include "plugin/settings/fields/analog_trigger.h"
#include "plugin/support/terminal_names.h"

REGISTER_CLASS(nZVQLX100, iChipAnalogTriggerSubExpert);
REGISTER_CLASS(nZVQLX100, tATXFAnalogTriggerSubExpert);

namespace nZVQLX100 {

u32 tATXFAnalogTriggerSubExpert::getSourceSelector(std::u16string_view terminal, const nZVORB100::tGUID& device,
                                                   iTerminalUtilities& terminals, tStatus2& status) {
    using nZVQLR100::tComparatorSource;
    if (terminals.isSameTerminal(terminal, nTerminals::kAnalogTrigger0, device, status))
        return tComparatorSource::kFirstTriggerInput;
    if (terminals.isSameTerminal(terminal, nTerminals::kAnalogTrigger1, device, status))
        return tComparatorSource::kSecondTriggerInput;
    if (status.isNotFatal()) raise(status, kUndefined, tReport().refused(terminal));
    return tComparatorSource::kNone;
}

}

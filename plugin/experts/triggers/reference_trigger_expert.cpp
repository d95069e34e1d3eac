#include "plugin/experts/triggers/reference_trigger_expert.h"

#include "framework/attributes/catalogue/triggers.h"
#include "framework/status/catalogue/triggers.h"

namespace nZVQLX100 {

tReferenceTriggerExpert::tReferenceTriggerExpert(const tRouteContext& context, tAnalogTriggerSubExpert& comparator,
                                                 tStatus2& status)
    : tAnalogEdgeTriggerExpert(context, kReferenceTrigger, nTerminals::kAIReferenceTrigger, comparator, status) {
    context.attributes.addAttribute(pretriggerSamples, status);
}

u64 tReferenceTriggerExpert::compile(tTimingAttribute& timing, tAttributeEnum<tAcquisitionType>& acquisition,
                                     const tTriggerSource* channel, tStatus2& status) {
    tAnalogEdgeTriggerExpert::compile(timing, channel, status);
    if (type.getType(status) == tTriggerType::none) return 0;
    if (acquisition.getActualValue(status) != tAcquisitionType::finite) {
        tReport report;
        type.describe(report);
        acquisition.describe(report);
        raise(status, kReferenceTriggerNeedsFinite, report);
    }
    return pretriggerSamples.getActualValue(status);
}

}

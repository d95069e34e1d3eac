#include "plugin/experts/triggers/reference_trigger_expert.h"

namespace nZVQLX100 {

tReferenceTriggerExpert::tReferenceTriggerExpert(const tRouteContext& context, tAnalogTriggerSubExpert& comparator,
                                                 tStatus2& status)
    : tAnalogEdgeTriggerExpert(context, kReferenceTrigger, nTerminals::kAIReferenceTrigger, comparator, status) {
    context.attributes.addAttribute(pretriggerSamples, status);
}

u64 tReferenceTriggerExpert::compile(tTimingAttribute& timing,
                                     tAttributeEnum<nZVTLXA100::tAcquisitionType>& acquisition,
                                     const tTriggerSource* channel, tStatus2& status) {
    tAnalogEdgeTriggerExpert::compile(timing, channel, status);
    if (type.getType(status) == tTriggerType::none) return 0;
    if (acquisition.getActualValue(status) != nZVTLXA100::tAcquisitionType::finite) {
        tReport report;
        type.describe(report);
        acquisition.describe(report);
        raise(status, -200358, report);
    }
    return pretriggerSamples.getActualValue(status);
}

}

#pragma once
// The reference trigger of an analog input: some samples are kept from before it.

#include "framework/attributes/catalogue/triggers.h"
#include "plugin/experts/triggers/trigger_expert.h"

namespace nZVQLX100 {

class tReferenceTriggerExpert final : public tAnalogEdgeTriggerExpert {
  public:
    tReferenceTriggerExpert(const tRouteContext& context, tAnalogTriggerSubExpert& comparator, tStatus2& status);

    // Gives the number of samples from before the trigger. Only a finite acquisition can have one.
    u64 compile(tTimingAttribute& timing, tAttributeEnum<tAcquisitionType>& acquisition, const tTriggerSource* channel,
                tStatus2& status);

  private:
    tAttribute<u32> pretriggerSamples{kPretriggerSamples};
};

}

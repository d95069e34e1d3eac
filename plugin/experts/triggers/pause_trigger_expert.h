#pragma once
// The pause trigger of a task: samples are taken only while it lets them.

#include "plugin/experts/triggers/trigger_expert.h"

namespace nZVQLX100 {

class tPauseTriggerExpert final : public tAnalogLevelTriggerExpert {
  public:
    tPauseTriggerExpert(const tRouteContext& context, std::u16string_view terminal, tAnalogTriggerSubExpert& comparator,
                        tStatus2& status)
        : tAnalogLevelTriggerExpert(context, kPauseTrigger, terminal, comparator, status) {}
};

}

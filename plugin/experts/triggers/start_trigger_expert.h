#pragma once
// The start trigger of a task, and the delay between it and the start.

#include "framework/attributes/catalogue/triggers.h"
#include "plugin/experts/triggers/start_delay.h"
#include "plugin/experts/triggers/trigger_expert.h"

namespace nZVQLX100 {

class tStartTriggerExpert final : public tAnalogEdgeTriggerExpert {
  public:
    tStartTriggerExpert(const tRouteContext& context, std::u16string_view terminal, tAnalogTriggerSubExpert& comparator,
                        tStatus2& status);

    // Returns the ticks of the delay. There can be no delay with an external sample clock: the attribute that selects
    // that clock is then passed for the report, and is null otherwise.
    u32 compile(tTimingAttribute& timing, const tTriggerSource* channel, const tDelayCounter& counter,
                nZVMEL200::tAttributeBase* externalClock, tStatus2& status);

    // The delay as a frequency, for the choice of a timebase; not known when it is counted in ticks.
    f64k _convertWidthUnits(const f64k& sampleRate, tStatus2& status);

  private:
    void refuseDelay(nZVMEL200::tAttributeBase& externalClock, tStatus2& status);
    u32 compileDelay(const tDelayCounter& counter, tStatus2& status);

    tAttribute<double> delay{kStartDelay};
    tAttributeEnum<tDelayUnits> delayUnits{kStartDelayUnits};
};

}

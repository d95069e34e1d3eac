#pragma once
// Which attribute names the analog input that the reference trigger watches.

#include "plugin/digitizer/graph/accessors.h"
#include "plugin/digitizer/graph/attributes.h"

namespace nZVHSDE4QLR100 {

// The trigger whose source is kAlternateTriggerSource.
constexpr tTriggerType kAlternateTrigger{10476};
// The name of the analog trigger input that is no channel.
constexpr std::u16string_view kExternalTriggerName = u"TRIG";

class tAnalogTriggerSources {
  public:
    tAnalogTriggerSources(tDependency& builder, const tAttributes& attributes)
        : type(builder, attributes[kReferenceTriggerType]), edge(builder, attributes[kReferenceTriggerAnalogSource]),
          window(builder, attributes[kReferenceTriggerWindowSource]),
          alternate(builder, attributes[kAlternateTriggerSource]) {}

    // Returns null when the active trigger watches no analog input.
    const tReads<tText>* getSource(tStatus2& status) const {
        const tTriggerType inForce = type.getValue(status);
        if (inForce == tTriggerType::analogEdge) return &edge;
        if (inForce == tTriggerType::analogWindow) return &window;
        return inForce == kAlternateTrigger ? &alternate : nullptr;
    }

  private:
    tReads<tTriggerType> type;
    tReads<tText> edge, window, alternate;
};

}

#pragma once
// Answers for the timing attributes of a frequency-output task. It has none until it is given their map.

#include "framework/broker/registered.h"
#include "framework/experts/timing_expert.h"
#include "plugin/experts/attribute_map.h"

namespace nZVQLX100 {

class tTarskFREQOUTTimingExpert final : public tRegistered<tTarskFREQOUTTimingExpert, nZVMEL200::iTimingExpert> {
  public:
    // The map lives longer than the expert.
    void setAttributes(tQIOAttributeMap& map) { attributes = &map; }

    nZVMEL200::iAttribute* getAttribute(u32 id, tStatus2& status) override {
        return attributes ? attributes->getAttribute(id, status) : nullptr;
    }
    void exportAttributes(nZVORB100::iObjectWriter& writer, tStatus2& status) override {
        if (attributes) attributes->exportAttributes(writer, status);
    }

  private:
    tQIOAttributeMap* attributes = nullptr;
};

}

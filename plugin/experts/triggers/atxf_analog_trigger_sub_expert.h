#pragma once
// The trigger chip of all boards: its comparator has an input for each of the terminals ATXF0 and ATXF1.

#include "framework/broker/registered.h"
#include "plugin/experts/triggers/chip_analog_trigger_sub_expert.h"

namespace nZVQLX100 {

class tATXFAnalogTriggerSubExpert final : public tRegistered<tATXFAnalogTriggerSubExpert, iChipAnalogTriggerSubExpert> {
  public:
    // Raises kUndefined for any other terminal.
    u32 getSourceSelector(std::u16string_view terminal, const nZVORB100::tGUID& device, iTerminalUtilities& terminals,
                          tStatus2& status) override;
};

}

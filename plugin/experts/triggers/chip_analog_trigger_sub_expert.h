#pragma once
// The part of an analog trigger that depends on the trigger chip: which input of the comparator a terminal is.

#include "framework/routing/terminal_utilities.h"

namespace nZVQLX100 {

class iChipAnalogTriggerSubExpert : public nZVORB100::tInterface<iChipAnalogTriggerSubExpert, nZVORB100::tObject> {
  public:
    // The selector of channels is 1; that of a terminal of the device is the chip's own.
    virtual u32 getSourceSelector(std::u16string_view terminal, const nZVORB100::tGUID& device,
                                  iTerminalUtilities& terminals, tStatus2& status) = 0;
};

}

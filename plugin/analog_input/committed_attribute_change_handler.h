#pragma once
// Applies changes of a channel to a running task.

#include "framework/values/si_range.h"

namespace nZVQLX100 {

class iCommittedAttributeChangeHandler {
  public:
    virtual ~iCommittedAttributeChangeHandler() = default;
    // An error means that nothing has changed.
    virtual void changeChannelRange(std::u16string_view channelName, const tSIRange& range, tStatus2& status) = 0;
    virtual void changeChannelTerminals(std::u16string_view channelName, u32 firstTerminal, u32 secondTerminal,
                                        tStatus2& status) = 0;
};

}

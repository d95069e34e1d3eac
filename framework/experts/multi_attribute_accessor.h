#pragma once
// A channel that consists of lines, each with attributes of its own.

#include "framework/attributes/attribute_base.h"

namespace nZVMEL200 {

class iChannelExpertMultiAttributeAccessor
    : public nZVORB100::tInterface<iChannelExpertMultiAttributeAccessor, nZVORB100::tObject> {
  public:
    // The line is named "port0/line2" or "Dev1/port0/line2". Null when the channel has no such line or attribute.
    virtual iAttribute* queryLineAttributePtr(u32 id, std::u16string_view line, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMEL200::iChannelExpertMultiAttributeAccessor);

#pragma once
// How attributes are found by ID, and who gives them their ranges.

#include "framework/attributes/attribute_base.h"

namespace nZVMEL200 {

class iAttributeProvider : public nZVORB100::tInterface<iAttributeProvider, nZVORB100::tObject> {
  public:
    // The attribute, or null when the provider has none of that ID.
    virtual iAttribute* getAttribute(u32 id, tStatus2& status) = 0;
    // That of one channel, from a provider that knows several.
    virtual iAttribute* getAttribute(u32 id, std::u16string_view channelName, tStatus2& status) = 0;
};

// Gives attributes of a provider their defaults and ranges; made by class name.
class iAttributeRangeInitializer : public nZVORB100::tInterface<iAttributeRangeInitializer, nZVORB100::tObject> {
  public:
    virtual void initialize(iAttributeProvider& attributes, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMEL200::iAttributeProvider);
DECLARE_IDENTITY(nZVMEL200::iAttributeRangeInitializer);

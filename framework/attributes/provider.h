#pragma once
// How attributes are found by ID, and who gives them their ranges.

#include "framework/attributes/attribute.h"

namespace nZVMEL200 {

class iAttributeProvider : public nZVORB100::tInterface<iAttributeProvider, nZVORB100::tObject> {
  public:
    // The attribute, or null when the provider has none of that ID.
    virtual iAttribute* getAttribute(u32 id, tStatus2& status) = 0;
    // The attribute of one channel, from a provider that serves several channels.
    virtual iAttribute* getAttribute(u32 id, std::u16string_view channelName, tStatus2& status) = 0;
};

// The actual value of an attribute that was looked up by this ID; raises kNotAnswered for null.
template <class T> T getActualValue(tAttributeID<T> id, iAttribute* attribute, tStatus2& status,
                                    std::source_location where = std::source_location::current()) {
    if (!attribute && status.isNotFatal()) raise(status, kNotAnswered, about(id), where);
    auto* typed = castToAttribute<tAttribute<tStored<T>>>(attribute, status, where);
    return typed ? T(typed->getActualValue(status)) : T();
}

// Gives attributes of a provider their defaults and ranges; made by class name.
class iAttributeRangeInitializer : public nZVORB100::tInterface<iAttributeRangeInitializer, nZVORB100::tObject> {
  public:
    virtual void initialize(iAttributeProvider& attributes, tStatus2& status) = 0;
};

}

DECLARE_IDENTITY(nZVMEL200::iAttributeProvider);
DECLARE_IDENTITY(nZVMEL200::iAttributeRangeInitializer);

#pragma once
// The settings of the general supervisors: the resource that a primitive reserves, and the primitives that a dispatcher
// serves.

#include "plugin/settings/fields/general_primitive.h"

namespace nZVGPL4QLR100 {

class tGeneralPrimitiveSettings : public tSettings<tGeneralPrimitiveSettings, tGeneralPrimitiveFields> {
  public:
    // Keeps a clone; an object that is no identifier leaves none.
    void setResourceIdentifier(const nZVORB100::iCloneable& resource, tStatus2& status) {
        identifier.assignCloneOf(resource, status);
    }
    // Takes over what a derived class adds.
    virtual void assignFrom(const nZVORB100::tObject&, tStatus2&) {}

    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;
};

struct tGeneralAttributesDispatcherFields {
    static constexpr tFormRules kFormRules{.baseFirst = true};

    std::vector<u32> identifiers; // of runtime primitives

    template <class List> void external(List& list) { list(appended(identifiers)); }
};

class tGeneralAttributesDispatcherSettings final
    : public tSettings<tGeneralAttributesDispatcherSettings, tGeneralAttributesDispatcherFields> {};

}

#pragma once
// The key under which the runtime keeps a resource. A class of keys is made of plain fields, which have a list for
// their external form, a comparison and a hash code:
//
//   class tFilterKey final : public tResourceIdentifier<tFilterKey, tFilterKeyFields> {};

#include "framework/broker/clone.h"
#include "framework/broker/fields.h"
#include "framework/broker/registered.h"

namespace nZVMRL100 {

class iResourceIdentifier : public nZVORB100::tInterface<iResourceIdentifier, nZVORB100::iCloneableExternalizable> {
  public:
    // Equal identifiers have the same code.
    virtual u64 getHashCode() const = 0;
    // Identifiers of different classes are never equal.
    virtual bool equalTo(const iResourceIdentifier& other) const = 0;
};

template <class Self, class Fields>
class tResourceIdentifier : public nZVORB100::tRegistered<Self, iResourceIdentifier>, public Fields {
  public:
    tResourceIdentifier() = default;
    explicit tResourceIdentifier(Fields fields) : Fields(std::move(fields)) {}

    u64 getHashCode() const override { return Fields::hash(); }
    bool equalTo(const iResourceIdentifier& other) const override {
        const Self* same = castTo<Self>(&other);
        return same && static_cast<const Fields&>(*this) == static_cast<const Fields&>(*same);
    }

    nZVORB100::iCloneable* clone(i32& status) const override {
        return cloneOf(static_cast<const Self&>(*this), status);
    }
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override {
        guarded(status, [&] { nZVORB100::writeFields<Fields>(*this, writer, status); });
    }
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override {
        guarded(status, [&] { nZVORB100::readFields<Fields>(*this, reader, status); });
    }
};

}

DECLARE_IDENTITY(nZVMRL100::iResourceIdentifier);

using nZVMRL100::iResourceIdentifier;
using nZVMRL100::tResourceIdentifier;

#pragma once
// Collections of objects that travel by their external form. A copy shares the elements with its source; an element
// lives as long as any collection holds it. Reading adds to what is there, and passes over empty elements.

#include "framework/broker/instance.h"
#include "framework/broker/object_stream.h"
#include "framework/broker/registered.h"

#include <map>

namespace nZVGPL4QLR100 {

using nZVORB100::iCloneableExternalizable;
using tSharedElement = std::shared_ptr<iCloneableExternalizable>;

class tCloneableExternalizableVector final
    : public tRegistered<tCloneableExternalizableVector, iCloneableExternalizable> {
  public:
    void assign(const tCloneableExternalizableVector& other) { elements = other.elements; }

    nZVORB100::iCloneable* clone(i32& status) const override;
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override;
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;

    std::vector<tSharedElement> elements;
};

class tCloneableExternalizableHashMap final
    : public tRegistered<tCloneableExternalizableHashMap, iCloneableExternalizable> {
  public:
    void assign(const tCloneableExternalizableHashMap& other) { elements = other.elements; }
    // Copies the keys and clones the elements; an element that cannot be cloned stays empty.
    void assignClones(const tCloneableExternalizableHashMap& other);
    tOwned<tCloneableExternalizableHashMap> cloneDeep(tStatus2& status) const;
    void destroyElements(tStatus2& status);

    nZVORB100::iCloneable* clone(i32& status) const override;
    void writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const override;
    // A key that is there already keeps its element.
    void readExternal(nZVORB100::iObjectReader& reader, i32& status) override;

    // The next object of a stream; raises kWrongInterface and returns null when it is no such map.
    static tOwned<tCloneableExternalizableHashMap> readObject(nZVORB100::iObjectReader& reader, i32& status);

    std::map<u32, tSharedElement> elements;
};

}

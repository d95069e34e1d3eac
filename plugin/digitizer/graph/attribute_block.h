#pragma once
// The attributes of a digitizer's device or of one of its channels, and the maps through which they are found by ID.

#include "framework/attributes/attribute.h"
#include "plugin/digitizer/graph/accessible.h"

namespace nZVHSDE4QLR100 {

// The map keeps its attributes in the order of their IDs.
class tAttributeMap {
  public:
    struct tEntry {
        u32 id;
        tDepAttributeBase* node;
        const nZVMEL200::tAttributeBase* attribute; // the node's, so that looking for changes takes no call
    };

    // An ID that is there already keeps its entry.
    void insert(u32 id, tDepAttributeBase& node);
    // Null when there is none.
    tDepAttributeBase* find(u32 id) const;
    void invalidateChanged(tStatus2& status) const;

    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }
    std::size_t size() const { return entries.size(); }

  private:
    std::vector<tEntry> entries;
};

// To ask for an attribute that attribute_table.cpp does not give the block is a programming error, and throws.
class tAttributeBlock {
  public:
    // The attribute as a node of the graph, for an accessor.
    template <class T> iAccessible<T>& operator[](tAttributeID<T> id) const {
        return static_cast<iAccessible<T>&>(getNode(id));
    }
    // The attribute as the framework sees it.
    template <class T> tAttribute<tStored<T>>& get(tAttributeID<T> id) const {
        return static_cast<tAttribute<tStored<T>>&>(*getNode(id).getAttribute());
    }
    // The value becomes the default, the requested and the actual one.
    template <class T> void setDefault(tAttributeID<T> id, std::type_identity_t<T> value, tStatus2& status) const {
        get(id).setDefaultValue(tStored<T>(std::move(value)), status);
    }

    // The attributes that the framework may address, and those among them that have to keep their default on this
    // device.
    const tAttributeMap& getMap() const { return registered; }
    const tAttributeMap& getUnsupportedMap() const { return unsupported; }
    void registerAttribute(u32 id) { registered.insert(id, getNode(id)); }
    void markUnsupported(u32 id) { unsupported.insert(id, getNode(id)); }

  private:
    friend class tAttributes;
    tDepAttributeBase& getNode(u32 id) const;

    std::vector<std::unique_ptr<tDepAttributeBase>> nodes;
    tAttributeMap all, registered, unsupported;
};

}

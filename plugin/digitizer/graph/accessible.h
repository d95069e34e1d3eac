#pragma once
// A node that holds a value, as accessors see it: an attribute (dep_attribute.h) or an internal node (inode.h).

#include "framework/attributes/attribute_base.h"
#include "plugin/digitizer/graph/dependency.h"

namespace nZVHSDE4QLR100 {

class tDepAttributeBase : public tDependency {
  public:
    // Null for an internal node.
    virtual nZVMEL200::tAttributeBase* getAttribute() { return nullptr; }
    // 0 for an internal node.
    u32 getAttributeID();
    // Whether a value was stored since the graph last made it current; never for an internal node.
    bool hasChanged();
    // Whether the requested value equals the default, whoever has stored it.
    virtual bool isDefault(tStatus2& status) const = 0;
    virtual tAttributeState getState() const = 0;
    virtual u32 restoreDefault(tStatus2& status) = 0;
    // From now on a user can only set the default, unless the attribute has a range. Internal nodes have no such limit.
    virtual void restrictToDefault() {}

    // If the value has changed, marks everything that depends on it as dirty.
    void invalidateIfChanged(tStatus2& status);
    // Clearing also makes the value current.
    void clear(tStatus2& status) final;

    // Accessors link their builders to the value with these. A value has one writer for its whole life: a second one
    // raises kSecondWriter and returns false.
    void attachWatcher(tDependency& builder);
    bool attachWriter(tDependency& builder, tStatus2& status);
    bool attachCoercer(tDependency& builder, tStatus2& status);

  private:
    bool writePermitted = true, isWatched = false;
};

// Numbers and enumerated values are read as copies, the rest in place.
template <class T> using tRead = std::conditional_t<std::is_scalar_v<T>, T, const T&>;

template <class T> class iAccessible : public tDepAttributeBase {
  public:
    // The actual value, after the retrieval strategy has run.
    virtual tRead<T> getValue(tStatus2& status) = 0;
    virtual tRead<T> getDesiredValue(tStatus2& status) const = 0;
    virtual tRead<T> getDefaultValue() const = 0;

    // Changes the actual value alone, and returns whether it changed.
    virtual bool setValue(const T& value, tStatus2& status) = 0;
    // Stores a requested value and commits it.
    virtual u32 setValueWithState(tAttributeState state, const T& value, tStatus2& status) = 0;
};

}

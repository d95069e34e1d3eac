#pragma once
// How a builder gets at attributes and internal nodes. Constructing an accessor links the two in the graph:
//
//   tReads     the value is updated before the builder runs, and a change of it makes the builder run again
//   tWrites    the builder computes the value, and runs before those that read it
//   tCoerces   the builder corrects what the user has set: it runs after each change, and before those that read it
//   tDesires   a change makes the builder run again, but it does not wait for the value's writer

#include "plugin/digitizer/graph/accessible.h"

namespace nZVHSDE4QLR100 {

template <class T> class tAttributeAccessor {
  public:
    // 0 for an internal node.
    u32 getAttributeID() const { return node->getAttributeID(); }

  protected:
    explicit tAttributeAccessor(iAccessible<T>& value) : node(&value) {}

    iAccessible<T>* node;
};

// The base of tReads and tCoerces, with the queries that both offer.
template <class T> class tValueAccessor : public tAttributeAccessor<T> {
  public:
    tRead<T> getValue(tStatus2& status) const { return this->node->getValue(status); }
    tRead<T> getDesiredValue(tStatus2& status) const { return this->node->getDesiredValue(status); }
    tRead<T> getDefaultValue() const { return this->node->getDefaultValue(); }
    tAttributeState getState() const { return this->node->getState(); }
    bool isUserSet() const { return getState() == tAttributeState::byUser; }

  protected:
    using tAttributeAccessor<T>::tAttributeAccessor;
};

template <class T> class tReads : public tValueAccessor<T> {
  public:
    tReads(tDependency& builder, iAccessible<T>& value) : tValueAccessor<T>(value) { builder.dependOn(value); }
};

template <class T> class tDesires : public tAttributeAccessor<T> {
  public:
    tDesires(tDependency& builder, iAccessible<T>& value) : tAttributeAccessor<T>(value) {
        value.attachWatcher(builder);
    }

    tRead<T> getDesiredValue(tStatus2& status) const { return this->node->getDesiredValue(status); }
    bool isUserSet() const { return this->node->getState() == tAttributeState::byUser; }
};

// An accessor that was refused (kSecondWriter), or constructed while the status held an error, is not linked and
// changes nothing.
template <class T> class tWrites : public tAttributeAccessor<T> {
  public:
    tWrites(tDependency& builder, iAccessible<T>& value, tStatus2& status)
        : tAttributeAccessor<T>(value), isWriter(value.attachWriter(builder, status)) {}

    tAttributeState getState() const { return this->node->getState(); }
    bool setValue(const T& value, tStatus2& status) const { return isWriter && this->node->setValue(value, status); }

  private:
    bool isWriter;
};

// Like tWrites, it is not linked and changes nothing if it was refused or constructed after an error.
template <class T> class tCoerces : public tValueAccessor<T> {
  public:
    tCoerces(tDependency& builder, iAccessible<T>& value, tStatus2& status)
        : tValueAccessor<T>(value), isWriter(value.attachCoercer(builder, status)) {}

    bool setValue(const T& value, tStatus2& status) const { return isWriter && this->node->setValue(value, status); }
    u32 restoreDefault(tStatus2& status) const { return isWriter ? this->node->restoreDefault(status) : 0; }
    u32 setValueWithState(tAttributeState state, const T& value, tStatus2& status) const {
        return isWriter ? this->node->setValueWithState(state, value, status) : 0;
    }

  private:
    bool isWriter;
};

}

#pragma once
// An internal node: a value that one builder computes and others read.

#include "plugin/digitizer/graph/accessible.h"

namespace nZVHSDE4QLR100 {

// Reading it before it was written gives kDigitizerInternal. Its default is its pending value. Stores ignore the
// status.
template <class T> class tDepInode final : public iAccessible<T> {
  public:
    // A value to start with, or to keep where no builder writes the node.
    void preset(const T& value) {
        current = value;
        valid = true;
    }
    void preset(const T& value, const T& pendingValue) {
        preset(value);
        pending = pendingValue;
    }

    tRead<T> getValue(tStatus2& status) override { return getDesiredValue(status); }
    tRead<T> getDesiredValue(tStatus2& status) const override {
        if (!valid) raise(status, kDigitizerInternal);
        return current;
    }
    tRead<T> getDefaultValue() const override { return pending; }
    tAttributeState getState() const override { return tAttributeState::byExpert; }
    bool isDefault(tStatus2& status) const override { return getDesiredValue(status) == pending; }

    bool setValue(const T& value, tStatus2&) override {
        const bool differs = !(current == value);
        preset(value);
        return differs;
    }
    u32 setValueWithState(tAttributeState, const T& value, tStatus2& status) override {
        return setValue(value, status);
    }
    // Does not count as a write.
    u32 restoreDefault(tStatus2&) override {
        current = pending;
        return 1;
    }

  private:
    T current{}, pending{};
    bool valid = false;
};

}

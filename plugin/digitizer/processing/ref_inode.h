#pragma once
// A reference node: its value is a field of a settings object, which a builder thus writes in place.

#include "plugin/digitizer/graph/accessible.h"

namespace nZVHSDE4QLR100 {

// Reading it before it was written gives kDigitizerInternal. It has no default of its own. Stores ignore the status.
template <class T> class tDepRefInode final : public iAccessible<T> {
  public:
    // The field outlives the node.
    explicit tDepRefInode(T& target) : field(target) {}

    tRead<T> getValue(tStatus2& status) override { return getDesiredValue(status); }
    tRead<T> getDesiredValue(tStatus2& status) const override {
        if (!isWritten) raise(status, kDigitizerInternal);
        return field;
    }
    tRead<T> getDefaultValue() const override { return field; }
    tAttributeState getState() const override { return tAttributeState::byExpert; }
    bool isDefault(tStatus2& status) const override { return getDesiredValue(status) == field; }

    bool setValue(const T& value, tStatus2&) override {
        const bool differs = !(field == value);
        if (differs) field = value;
        isWritten = true;
        return differs;
    }
    u32 setValueWithState(tAttributeState, const T& value, tStatus2& status) override {
        return setValue(value, status);
    }
    u32 restoreDefault(tStatus2&) override { return 1; }

  private:
    T& field;
    bool isWritten = false;
};

}

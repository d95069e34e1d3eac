#pragma once
// One setting of a circuit that several triggers share. The first trigger that sets it in a pass decides; another one
// may only ask for the same.

#include "plugin/experts/trigger_attribute_description_setter.h"

namespace nZVQLX100 {

// The operation describes the attribute from which the value comes:
//   tTriggerAttribute<double, &iTriggerAttributeDescriptionSetter::setLevelAttributeDescription> level{0.0};
template <class T, void (iTriggerAttributeDescriptionSetter::*describe)(tReport&)> class tTriggerAttribute {
  public:
    explicit tTriggerAttribute(T value = {}) : defaultValue(value), current(std::move(value)) {}

    const T& get() const { return current; }

    // -200261 when another value is in force; the report names the attributes of both triggers.
    void set(const T& value, iTriggerAttributeDescriptionSetter& trigger, tStatus2& status,
             std::source_location where = std::source_location::current()) {
        if (status.isFatal()) return;
        if (!owner) {
            current = value;
            owner = &trigger;
        } else if (!(current == value)) {
            tReport report;
            (trigger.*describe)(report);
            (owner->*describe)(report);
            raise(status, -200261, report, where);
        }
    }

    // At the beginning of a pass.
    void restoreDefault() {
        owner = nullptr;
        current = defaultValue;
    }

  private:
    T defaultValue, current;
    iTriggerAttributeDescriptionSetter* owner = nullptr;
};

}

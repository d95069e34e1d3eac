#pragma once
// One setting of a circuit that several triggers share. The first trigger that sets it in a pass decides; another one
// may only ask for the same.

#include "framework/attributes/attribute_base.h"
#include "framework/status/catalogue/triggers.h"

namespace nZVQLX100 {

template <class T> class tTriggerAttribute {
  public:
    const T& get() const { return current; }

    // The value comes from that attribute of a trigger. Raises kTriggerCircuitConflict when another value is in force;
    // the report names the attributes of both triggers, the newcomer's first.
    void set(const T& value, nZVMEL200::tAttributeBase& from, tStatus2& status,
             std::source_location where = std::source_location::current()) {
        if (status.isFatal()) return;
        if (!origin) {
            current = value;
            origin = &from;
        } else if (!(current == value)) {
            tReport report;
            from.describe(report);
            origin->describe(report);
            raise(status, kTriggerCircuitConflict, report, where);
        }
    }

  private:
    T current{};
    nZVMEL200::tAttributeBase* origin = nullptr;
};

}

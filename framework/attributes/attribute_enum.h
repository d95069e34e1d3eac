#pragma once
// An attribute whose numbers stand for names: `tAttributeEnum<tSlope> slope{kStartTriggerAnalogSlope};`

#include "framework/attributes/attribute.h"

namespace nZVMEL200 {

// Callers that know only its ID see an attribute of numbers.
template <class E> class tAttributeEnum : public nZVORB100::tDerived<tAttributeEnum<E>, tAttribute<i32>> {
  public:
    using tValue = E;
    using tBase = tAttribute<i32>;
    explicit tAttributeEnum(u32 number) : tAttributeEnum::tDerived(number) {}
    template <class Value> explicit tAttributeEnum(tAttributeID<Value> typed) : tAttributeEnum(typed.number) {
        static_assert(std::is_same_v<Value, E>, "the catalogue has another type for this attribute");
    }

    E getDefaultValue() const { return E(tBase::getDefaultValue()); }
    E getRequestedValue() const { return E(tBase::getRequestedValue()); }
    E getActualValue(tStatus2& status) { return E(tBase::getActualValue(status)); }
    E getActualValue() { return E(tBase::getActualValue()); }

    using tBase::setActualValue, tBase::setDefaultValue, tBase::setValue;
    bool setActualValue(E value) { return tBase::setActualValue(i32(value)); }
    void setDefaultValue(E value, tStatus2& status) { tBase::setDefaultValue(i32(value), status); }
    u32 setValue(tAttributeState newState, E value, tStatus2& status) {
        return tBase::setValue(newState, i32(value), status);
    }

  protected:
    bool _isEnumeration() const override { return true; }
};

}

using nZVMEL200::tAttributeEnum;

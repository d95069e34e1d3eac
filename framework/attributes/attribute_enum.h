#pragma once
// An attribute whose numbers stand for names: `tAttributeEnum<tSlope> slope{5155};` (enumerations.h)

#include "framework/attributes/attribute.h"

namespace nZVMEL200 {

// To those who know its ID alone it is an attribute of numbers.
template <class E> class tAttributeEnum : public nZVORB100::tDerived<tAttributeEnum<E>, tAttribute<i32>> {
  public:
    using tValue = E;
    using tNumbers = tAttribute<i32>;
    using nZVORB100::tDerived<tAttributeEnum, tNumbers>::tDerived;

    E getDefaultValue() const { return E(tNumbers::getDefaultValue()); }
    E getRequestedValue() const { return E(tNumbers::getRequestedValue()); }
    E getActualValue(tStatus2& status) { return E(tNumbers::getActualValue(status)); }
    E getActualValue() { return E(tNumbers::getActualValue()); }

    using tNumbers::setActualValue, tNumbers::setDefaultValue, tNumbers::setValue;
    bool setActualValue(E value) { return tNumbers::setActualValue(i32(value)); }
    void setDefaultValue(E value, tStatus2& status) { tNumbers::setDefaultValue(i32(value), status); }
    u32 setValue(tAttributeState newState, E value, tStatus2& status) {
        return tNumbers::setValue(newState, i32(value), status);
    }

  protected:
    bool _isEnumeration() const override { return true; }
};

}

using nZVMEL200::tAttributeEnum;

#pragma once
// The resources of the pool: an untyped pointer or a hardware primitive, for one holder at a time or for many.

#include "framework/broker/registered.h"
#include "framework/runtime/hardware_primitive.h"
#include "framework/status/catalogue/primitives.h"

namespace nZVGPL4QLR100 {

class tGeneralResource : public nZVORB100::tInterface<tGeneralResource, iLeafResourcePool, iTypeSafeResource<void*>> {};

class iHardwarePrimitiveResource : public nZVORB100::tInterface<iHardwarePrimitiveResource, iLeafResourcePool,
                                                                iTypeSafeResource<iHardwarePrimitive*>> {};

enum class tReservation { exclusive, counted };

template <class Family, tReservation kind> class tResource final : public tRegistered<tResource<Family, kind>, Family> {
  public:
    using tValue = typename Family::tValue;

    void setResource(tValue newValue, tStatus2& status) override {
        if (status.isFatal()) return;
        value = newValue;
        holders = 0;
    }
    tValue getResource() const override { return value; }

    bool reserve(tStatus2& status) override {
        if (kind == tReservation::exclusive && isReserved()) raise(status, kResourceReserved);
        if (status.isFatal()) return false;
        ++holders;
        return true;
    }
    void release() override {
        if (isReserved()) --holders;
    }
    bool isReserved() const override { return holders > 0; }

  private:
    tValue value = nullptr;
    u32 holders = 0;
};

using tGeneralSingularResource = tResource<tGeneralResource, tReservation::exclusive>;
using tGeneralSharedResource = tResource<tGeneralResource, tReservation::counted>;
using tSingularHardwarePrimitiveResource = tResource<iHardwarePrimitiveResource, tReservation::exclusive>;
using tSharedHardwarePrimitiveResource = tResource<iHardwarePrimitiveResource, tReservation::counted>;

}

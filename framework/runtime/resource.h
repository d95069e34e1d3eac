#pragma once
// A resource of the pool (resource_pool.h): it carries one value and decides who may hold it.

#include "framework/broker/object.h"
#include "framework/status/status.h"

namespace nZVMRL100 {

class iReservationStrategy : public nZVORB100::tInterface<iReservationStrategy, nZVORB100::tObject> {
  public:
    // Returns whether the reservation was granted; a refusal is an error.
    virtual bool reserve(tStatus2& status) = 0;
    virtual void release() = 0;
};

class iLeafResourcePool : public nZVORB100::tInterface<iLeafResourcePool, iReservationStrategy> {
  public:
    virtual bool isReserved() const = 0;
};

}

namespace nZVMRL120 {

template <class T> class iTypeSafeResource : public nZVORB100::tInterface<iTypeSafeResource<T>, nZVORB100::tObject> {
  public:
    using tValue = T;

    // The resource does not own what the value points to. It is free afterwards.
    virtual void setResource(T value, tStatus2& status) = 0;
    virtual T getResource() const = 0;
};

}

DECLARE_IDENTITY(nZVMRL100::iReservationStrategy);
DECLARE_IDENTITY(nZVMRL100::iLeafResourcePool);
DECLARE_IDENTITY(nZVMRL120::iTypeSafeResource<void*>);

using nZVMRL100::iLeafResourcePool;
using nZVMRL120::iTypeSafeResource;

#pragma once
// Copies of objects that are made by name, taken the way the framework would: through `clone`.

#include "framework/broker/instance.h"
#include "framework/broker/object_stream.h"

// Returns an owned copy of the same type; null on an error.
template <class T> tOwned<T> copyOf(const T& object, tStatus2& status) {
    tOwned<nZVORB100::iCloneable> copy(status.isFatal() ? nullptr : object.clone(status.plain()));
    if (status.isFatal()) return {};
    T* wanted = castTo<T>(copy.get(), status);
    if (wanted) static_cast<void>(copy.release());
    return tOwned<T>(wanted);
}

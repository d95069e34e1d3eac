#pragma once
// Copying objects that are made by name.

#include "framework/broker/instance.h"
#include "framework/broker/object_stream.h"
#include "framework/status/guard.h"

namespace nZVORB100 {

// What `clone` of a registered class returns: a copy that can be destroyed through the class.
template <class T> iCloneable* cloneOf(const T& object, i32& status) {
    return guarded(status, [&](tStatus2&) -> iCloneable* { return new T(object); });
}

// A copy as the same type, owned; null on an error.
template <class T>
tOwned<T> copyOf(const T& object, tStatus2& status, std::source_location where = std::source_location::current()) {
    tOwned<iCloneable> copy(status.isFatal() ? nullptr : object.clone(status.plain(where)));
    if (status.isFatal()) return {};
    T* wanted = castTo<T>(copy.get(), status, where);
    if (wanted) static_cast<void>(copy.release());
    return tOwned<T>(wanted);
}

}

using nZVORB100::cloneOf;
using nZVORB100::copyOf;

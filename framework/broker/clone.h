#pragma once
// Copying objects that are made by name.

#include "framework/broker/object_stream.h"
#include "framework/status/guard.h"

namespace nZVORB100 {

// What `clone` of a registered class returns: a copy that can be destroyed through the class.
template <class T> iCloneable* cloneOf(const T& object, i32& status) {
    return guarded(status, [&](tStatus2&) -> iCloneable* { return new T(object); });
}

}

using nZVORB100::cloneOf;

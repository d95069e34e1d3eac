#pragma once
// A field that owns an object of any class behind the interface T, or none. A copy of the field owns a clone.

#include "framework/broker/instance.h"
#include "framework/broker/object_stream.h"

#include <new>

namespace nZVORB100 {

template <class T> class tOwnedCopy {
  public:
    tOwnedCopy() = default;
    tOwnedCopy(tOwnedCopy&&) = default;
    tOwnedCopy& operator=(tOwnedCopy&&) = default;
    tOwnedCopy(const tOwnedCopy& other) {
        i32 status = 0;
        if (other) adopt(other->clone(status));
        if (status == kOutOfMemory) throw std::bad_alloc();
    }
    tOwnedCopy& operator=(const tOwnedCopy& other) { return this == &other ? *this : *this = tOwnedCopy(other); }

    // Takes an object over. One that is no T is destroyed and leaves the field empty.
    void adopt(tObject* created) {
        T* const wanted = castTo<T>(created);
        if (!wanted) tInstanceDeleter()(created);
        object.reset(wanted);
    }
    void assignCloneOf(const iCloneable& source, tStatus2& status) {
        if (status.isNotFatal()) adopt(source.clone(status.plain()));
    }
    void reset() { object.reset(); }

    T* get() const { return object.get(); }
    T* operator->() const { return get(); }
    T& operator*() const { return *object; }
    explicit operator bool() const { return object != nullptr; }

  private:
    tOwned<T> object;
};

}

using nZVORB100::tOwnedCopy;

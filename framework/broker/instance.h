#pragma once
// Objects made by class name, destroyed through their class by whoever owns them.

#include "framework/broker/class.h"
#include "framework/status/status.h"

namespace nZVORB100 {

struct tInstanceDeleter {
    void operator()(tObject* object) const {
        if (!object) return; // a shared pointer calls its deleter for null, too
        i32 status = 0;
        if (const tClass type = object->getClass(status))
            type.deleteInstance(object, status);
        else
            delete object; // made by its own library, not by name
    }
};

// The class of that name. An unknown name raises kUndefined, with the name in the report, and returns an empty handle.
tClass findClass(std::string_view name, tStatus2& status, std::source_location where = std::source_location::current());

template <class T> using tOwned = std::unique_ptr<T, tInstanceDeleter>;

// A new object of that class as a T, or null. An object that is no T gives kWrongInterface and is destroyed again.
template <class T> tOwned<T> createInstanceOf(const tClass& type, tStatus2& status,
                                              std::source_location where = std::source_location::current()) {
    if (status.isFatal()) return {};
    tOwned<tObject> object(type.newInstance(status.plain(where)));
    if (status.isFatal()) return {};
    if (T* wanted = castTo<T>(object.get())) {
        static_cast<void>(object.release());
        return tOwned<T>(wanted);
    }
    raise(status, kWrongInterface, where);
    return {};
}

template <class T> tOwned<T> createInstanceOf(std::string_view className, tStatus2& status,
                                              std::source_location where = std::source_location::current()) {
    return createInstanceOf<T>(findClass(className, status, where), status, where);
}

// The object as a T; raises kWrongInterface and returns null when it is none, kNullPointer when there is no object.
template <class T, class Object>
auto castTo(Object* object, tStatus2& status, std::source_location where = std::source_location::current())
    -> decltype(castTo<T>(object)) {
    if (status.isFatal()) return nullptr;
    auto* wanted = castTo<T>(object);
    if (!wanted) raise(status, object ? kWrongInterface : kNullPointer, where);
    return wanted;
}

}

using nZVORB100::castTo;
using nZVORB100::createInstanceOf;
using nZVORB100::tOwned;

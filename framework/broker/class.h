#pragma once
// Classes by name: the registration of a class, and the handle through which its objects are made and destroyed.

#include "framework/broker/object.h"

#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace nZVORB100 {

using tCreate = tObject* (*)(i32& status);
using tDestroy = void (*)(tObject* object, i32& status);

// Registers a class for as long as it lives. A name that is empty or already taken is refused; such an object
// unregisters nothing when it is destroyed.
class tClassImplementation {
  public:
    // The name is a constant. A registration that finds no memory is counted, see takeFailedRegistrations.
    tClassImplementation(std::string_view className, const std::type_info& classType, tCreate create,
                         tDestroy destroy) noexcept;
    ~tClassImplementation();
    tClassImplementation(const tClassImplementation&) = delete;
    tClassImplementation& operator=(const tClassImplementation&) = delete;

    const std::string_view name;
    const std::type_info& type;
    const tCreate create;
    const tDestroy destroy;
};

// How many classes could not be registered since the last call. Static objects cannot report it themselves.
u32 takeFailedRegistrations();

// A handle, passed by value. It is valid for as long as the library that registered the class stays loaded.
class tClass {
  public:
    tClass() = default;
    explicit tClass(const tClassImplementation* implementation) : record(implementation) {}

    // An unknown name gives kUndefined and an empty handle.
    static tClass forName(std::string_view name, i32& status);
    // Finds a class by its C++ type, also one that another library has registered.
    static tClass forType(const std::type_info& type);

    // Null on an error; an empty handle gives kUndefined. Destroy the object through its class only.
    tObject* newInstance(i32& status) const;
    void deleteInstance(tObject* object, i32& status) const;

    std::string_view getName() const { return record ? record->name : std::string_view(); }
    explicit operator bool() const { return record != nullptr; }
    friend bool operator==(const tClass&, const tClass&) = default;

  private:
    const tClassImplementation* record = nullptr;
};

// The names of all registered classes, sorted.
std::vector<std::string> getRegisteredClassNames();

}

#pragma once
// What a class needs to be created by name:
//
//   class tDriverFinalizer final : public tRegistered<tDriverFinalizer, iDriverFinalizer> { ... };   // header
//   REGISTER_CLASS(nZVQLR100, tDriverFinalizer);                                                     // source file

#include "framework/broker/class.h"
#include "framework/status/codes.h"

#include <new>

namespace nZVORB100 {

// The registration of a class, one in each library. Interfaces and other classes that are only built upon are
// registered too, but give no objects.
template <class T> class tRegistration {
  public:
    explicit tRegistration(const char* name) : implementation(name, typeid(T), create, destroy) {
        record = &implementation;
    }
    ~tRegistration() { record = nullptr; }

    static tClass getClass() { return record ? tClass(record) : tClass::forType(typeid(T)); }

  private:
    static constexpr bool givesObjects = !std::is_abstract_v<T> && requires { &T::staticGetClass; };

    static tObject* create(i32& status) {
        if constexpr (!givesObjects) {
            mergeNotInstantiable(status);
            return nullptr;
        } else {
            if (status < 0) return nullptr;
            try {
                return new T;
            } catch (const std::bad_alloc&) {
                mergeCode(status, kOutOfMemory);
                return nullptr;
            }
        }
    }

    static void destroy(tObject* object, i32& status) {
        if constexpr (!givesObjects)
            mergeNotInstantiable(status);
        else if (status >= 0)
            delete object;
    }

    static void mergeNotInstantiable(i32& status) { mergeCode(status, kNotInstantiable); }

    inline static const tClassImplementation* record = nullptr;
    tClassImplementation implementation;
};

// The base of a registered class that implements interfaces.
template <class Self, class... Bases> class tRegistered : public tInterface<Self, Bases...> {
  public:
    static tClass staticGetClass() { return tRegistration<Self>::getClass(); }
    tClass getClass(i32&) const override { return staticGetClass(); }
};

// The base of a registered class that builds on another class, whose constructors it takes over.
template <class Self, class Base, class... Interfaces> class tRegisteredDerived
    : public tDerived<Self, Base, Interfaces...> {
  public:
    using tDerived<Self, Base, Interfaces...>::tDerived;
    static tClass staticGetClass() { return tRegistration<Self>::getClass(); }
    tClass getClass(i32&) const override { return staticGetClass(); }
};

}

using nZVORB100::tRegistered;
using nZVORB100::tRegisteredDerived;

#define REGISTRATION_NAME_2(number) registration##number
#define REGISTRATION_NAME(number) REGISTRATION_NAME_2(number)

// Registers a class whose name is not "namespace::class", such as one with template arguments.
#define REGISTER_CLASS_AS(name, ...)                                                                                   \
    static const nZVORB100::tRegistration<__VA_ARGS__> REGISTRATION_NAME(__COUNTER__)(name)
#define REGISTER_CLASS(space, type) REGISTER_CLASS_AS(#space "::" #type, space::type)

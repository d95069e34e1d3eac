#pragma once
// The root of every class that the object broker knows, and casts between the interfaces of one object.
//
// A class is known in casts by the address of its identity word, not by its type information: so an object can be asked
// for an interface across the border of two libraries.

#include "framework/types.h"

namespace nZVORB100 {

class tClass;

// The address of an identity word.
using tClassID = void* const*;

template <class T> struct tIdentityWord { static void* const ___classID; };
template <class T> void* const tIdentityWord<T>::___classID = const_cast<void**>(&___classID);

class tObject : public tIdentityWord<tObject> {
  public:
    tObject() = default;
    tObject(const tObject&) {}
    tObject& operator=(const tObject&) { return *this; }
    virtual ~tObject() = default;

    // The object as the class of that identity, or null.
    virtual void* ___CPPKRLDynamicCast(tClassID wanted) { return wanted == &___classID ? this : nullptr; }

    // The class through which the object was made; a handle without a record when the class is not registered.
    virtual tClass getClass(i32& status) const;
};

// The base of an interface: `class iShape : public tInterface<iShape, iCloneable> { ... };`
// Bases are shared, so all interfaces of one object have one object part.
template <class Self, class... Bases> class tInterface : public virtual Bases..., public tIdentityWord<Self> {
  public:
    using tIdentityWord<Self>::___classID;

    void* ___CPPKRLDynamicCast(tClassID wanted) override {
        if (wanted == &Self::___classID) return static_cast<Self*>(this);
        void* found = nullptr;
        static_cast<void>(((found = this->Bases::___CPPKRLDynamicCast(wanted)) || ...));
        return found;
    }
};

// The base of a class that builds on another one with a state and constructors of its own, and may add interfaces.
template <class Self, class Base, class... Interfaces>
class tDerived : public Base, public virtual Interfaces..., public tIdentityWord<Self> {
  public:
    using Base::Base;
    using tIdentityWord<Self>::___classID;

    void* ___CPPKRLDynamicCast(tClassID wanted) override {
        if (wanted == &Self::___classID) return static_cast<Self*>(this);
        void* found = this->Base::___CPPKRLDynamicCast(wanted);
        static_cast<void>((found || ... || (found = this->Interfaces::___CPPKRLDynamicCast(wanted))));
        return found;
    }
};

// The object as a T, or null.
template <class T> T* castTo(tObject* object) {
    return object ? static_cast<T*>(object->___CPPKRLDynamicCast(&T::___classID)) : nullptr;
}
template <class T> const T* castTo(const tObject* object) { return castTo<T>(const_cast<tObject*>(object)); }

}

// The framework alone defines the identity words of its interfaces: a header declares one after the class, a source
// file defines it. Without that each library could end up with a word of its own, and casts between them would fail.
#define DECLARE_IDENTITY(...) extern template struct nZVORB100::tIdentityWord<__VA_ARGS__>
#define DEFINE_IDENTITY(...) template struct nZVORB100::tIdentityWord<__VA_ARGS__>

DECLARE_IDENTITY(nZVORB100::tObject);

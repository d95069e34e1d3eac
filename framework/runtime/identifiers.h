#pragma once
// The runtime's own identifiers: of a GUID, a text or a number, and the general one that names a primitive.

#include "framework/broker/guid.h"
#include "framework/runtime/resource_identifier.h"

namespace nZVMRL100 {

template <class T> struct tSingleKey {
    T value{};

    template <class List> void external(List& list) { list(value); }
    u64 hash() const { return std::hash<T>()(value); }
    friend bool operator==(const tSingleKey&, const tSingleKey&) = default;
};

// The device, what the primitive is called there, and a number that tells several of that name apart.
struct tPrimitiveKey {
    nZVORB100::tGUID device;
    std::string name;
    i32 number = -1;

    template <class List> void external(List& list) { list(device, name, number); }
    u64 hash() const;
    friend bool operator==(const tPrimitiveKey&, const tPrimitiveKey&) = default;
};

class tGUIDIdentifier final : public tResourceIdentifier<tGUIDIdentifier, tSingleKey<nZVORB100::tGUID>> {
  public:
    explicit tGUIDIdentifier(const nZVORB100::tGUID& guid = {}) : tResourceIdentifier({guid}) {}
};

class tStringIdentifier final : public tResourceIdentifier<tStringIdentifier, tSingleKey<std::string>> {
  public:
    explicit tStringIdentifier(std::string text = {}) : tResourceIdentifier({std::move(text)}) {}
};

class tNumberIdentifier final : public tResourceIdentifier<tNumberIdentifier, tSingleKey<i32>> {
  public:
    explicit tNumberIdentifier(i32 number = -1) : tResourceIdentifier({number}) {}
};

class tGeneralIdentifier final : public tResourceIdentifier<tGeneralIdentifier, tPrimitiveKey> {
  public:
    tGeneralIdentifier() = default;
    tGeneralIdentifier(const nZVORB100::tGUID& primitiveDevice, std::string primitiveName, i32 primitiveNumber)
        : tResourceIdentifier({primitiveDevice, std::move(primitiveName), primitiveNumber}) {}
};

}

DECLARE_IDENTITY(nZVMRL100::tGUIDIdentifier);
DECLARE_IDENTITY(nZVMRL100::tStringIdentifier);
DECLARE_IDENTITY(nZVMRL100::tNumberIdentifier);
DECLARE_IDENTITY(nZVMRL100::tGeneralIdentifier);

using nZVMRL100::tGeneralIdentifier;

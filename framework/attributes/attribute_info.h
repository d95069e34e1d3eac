// The catalogue of attributes at run time: names, types and descriptions for listings, messages and command lines.
#pragma once

#include "framework/types.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace nZVTLXA100 {

struct tAttributeInfo {
    // The type of an attribute's value, or of the entries of a list.
    enum class tKind { none, signed32, unsigned32, unsigned64, real, text, enumerated };
    struct tNamedValue {
        std::string_view name;
        i32 number;
    };

    u32 number;
    std::string name;
    std::string_view description;
    tKind kind;
    bool isList;
    std::span<const tNamedValue> values; // of an enumerated attribute

    // A value without a name is returned as its number, in text.
    std::string nameOf(i32 value) const;
    std::optional<i32> findValue(std::string_view valueName) const;
};

std::span<const tAttributeInfo> getAllAttributes();
// Null when the catalogue has none. Names are compared without regard to case.
const tAttributeInfo* findAttribute(u32 number);
const tAttributeInfo* findAttribute(std::string_view name);

}

using nZVTLXA100::findAttribute;
using nZVTLXA100::tAttributeInfo;

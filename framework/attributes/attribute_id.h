// The ID of an attribute, which carries the type of its value, and how the catalogue of attributes is written. That is
// the folder catalogue/, one file for each subject:
//
//   ENUMERATION(tEdge, rising = 10280, falling = 10171);
//   ATTRIBUTE(kSampleClockEdge, 4865, tEdge, "edge of the sample clock");
//
// Users know an attribute by its constant without the k: "sampleClockEdge". One whose meaning is not documented is
// named after its number, kOption9048; such a value is written as a number, tRegenerationMode{10381}.
#pragma once

#include "framework/types.h"

#include <string_view>
#include <type_traits>
#include <vector>

namespace nZVTLXS100 {
class tCaseInsensitiveBasicString;
}

namespace nZVTLXA100 {

using tText = nZVTLXS100::tCaseInsensitiveBasicString;
using tTexts = std::vector<tText>;
using tNumbers = std::vector<double>;
using tIntegers = std::vector<i32>;

template <class T> struct tAttributeID {
    u32 number;
    constexpr operator u32() const { return number; }
};

// Attributes keep enumerated values as numbers.
template <class T> using tStored = std::conditional_t<std::is_enum_v<T>, i32, T>;

// What can be given for an attribute of type T: an enumerated value of that very type, or what converts without loss.
template <class Value, class T>
concept ValueOf = std::is_same_v<Value, T> ||(!std::is_enum_v<T> && requires(Value value) { T{value}; });

}

using namespace nZVTLXA100;

// attribute_info.cpp defines these to index the lines as well.
#ifndef ATTRIBUTE
#define ENUMERATION(name, ...) enum class name : i32 { __VA_ARGS__ }
#define ATTRIBUTE(name, number, type, description)                                                                     \
    inline constexpr tAttributeID<type> name { number }
#endif

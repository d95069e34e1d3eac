#pragma once
// One line of a list of attributes: its ID, its default and its range. A list reads like a data sheet, and needs no
// code of its own; setDefaults (set_defaults.h) runs any of them:
//
//   constexpr tStep steps[]{
//       {kReferenceClockSource, u"None"},
//       {kReferenceClockRate, 1e7, oneOf(1e7, 2e7)},
//       {kReferenceClockDestinations, kEmptyText},
//       {kSampleClockEdge, tEdge::rising, oneOf(tEdge::rising, tEdge::falling)}, ...
//
// Default and range have the type that the catalogue gives the attribute: 1u for u32, 1ul for u64.
// The attributes keep the address of their range, so lists are constants in static storage, and a step never moves.

#include "framework/attributes/attribute_id.h"
#include "framework/attributes/range.h"
#include "framework/values/case_insensitive_string.h"

namespace nZVQLX100 {

// The default of a list of texts, which is a list of one empty text everywhere.
struct tEmptyText {};
constexpr tEmptyText kEmptyText;

// Marks, in a change of a list, an attribute that gets no default at all: its step is left out.
struct tOmitted {};
constexpr tOmitted kOmitted;

template <class T> struct tDefault {
    T value;
    tRange<T> range;
    bool notifies = false; // whether the attribute's observer is notified
};

template <class T> struct tNotifying { T value; };
template <class T> constexpr tNotifying<T> notifying(T value) { return {value}; }

// An empty list stands for no range.
template <class E> constexpr tRange<i32> toNumbers(const nZVMEL200::tOneOf<E>& values) {
    if (values.count == 0) return {};
    nZVMEL200::tOneOf<i32> numbers{.count = values.count};
    for (std::size_t i = 0; i < values.count; ++i) numbers.list[i] = i32(values.list[i]);
    return numbers;
}

struct tStep {
    u32 id;

    std::variant<tDefault<i32>, tDefault<u32>, tDefault<u64>, tDefault<double>, tDefault<std::u16string_view>,
                 tEmptyText, tOmitted>
        setting;

    template <class T, class Value>
    requires(!std::is_enum_v<T> && std::is_same_v<tConstant<Value>, tConstant<T>>) constexpr tStep(
        tAttributeID<T> attribute, Value value, std::type_identity_t<tRange<tConstant<T>>> range = {})
        : id(attribute), setting(tDefault<tConstant<T>>{value, range}) {}
    template <class E>
    requires std::is_enum_v<E>
    constexpr tStep(tAttributeID<E> attribute, E value, nZVMEL200::tOneOf<E> range = {})
        : id(attribute), setting(tDefault<i32>{i32(value), toNumbers(range)}) {}
    template <class E> constexpr tStep(tAttributeID<E> attribute, tNotifying<E> value, nZVMEL200::tOneOf<E> range = {})
        : id(attribute), setting(tDefault<i32>{i32(value.value), toNumbers(range), true}) {}
    constexpr tStep(tAttributeID<tTexts> attribute, tEmptyText) : id(attribute), setting(tEmptyText{}) {}
    constexpr tStep(u32 attribute, tOmitted) : id(attribute), setting(tOmitted{}) {}
    tStep(const tStep&) = delete;
    tStep& operator=(const tStep&) = delete;

    constexpr bool isOmitted() const { return std::holds_alternative<tOmitted>(setting); }
};

}

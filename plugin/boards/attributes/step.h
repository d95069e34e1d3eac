#pragma once
// One line of a list of attributes: its number, what it is for, its default and its range. A list reads like a data
// sheet, and no code stands for it; setDefaults (set_defaults.h) runs any of them:
//
//   constexpr tStep steps[]{
//       {4886, "source terminal of the reference clock", u"None"},
//       {4885, "rate of the reference clock, in Hz", 1e7, oneOf(1e7, 2e7)},
//       {8814, "terminals that get the reference clock", kEmptyText},
//       {6379, "divisor of the sample-clock timebase", 20000u, between(2u, 4294967295u)}, ...
//
// The default's type is that of the attribute: i32 for numbers and enumerations, 1u for u32, 1ul for u64, double, text.
// The attributes keep the address of their range, so lists are constants in static storage, and a step never moves.

#include "framework/attributes/range.h"

namespace nZVQLX100 {

// The default of a list of texts, which is a list of one empty text everywhere.
struct tEmptyText {};
constexpr tEmptyText kEmptyText;

// In a change of a list: the attribute gets no default at all, its step is left out.
struct tOmitted {};
constexpr tOmitted kOmitted;

template <class T> struct tDefault {
    T value;
    tRange<T> range;
    bool notifies = false; // whether the attribute's observer hears of it
};

template <class T> struct tNotifying { T value; };
constexpr tNotifying<i32> notifying(i32 value) { return {value}; }

struct tStep {
    u32 id;
    const char* role;
    std::variant<tDefault<i32>, tDefault<u32>, tDefault<u64>, tDefault<double>, tDefault<std::u16string_view>,
                 tEmptyText, tOmitted>
        setting;

    template <class T>
    constexpr tStep(u32 attribute, const char* use, T value, std::type_identity_t<tRange<tConstant<T>>> range = {})
        : id(attribute), role(use), setting(tDefault<tConstant<T>>{value, range}) {}
    constexpr tStep(u32 attribute, const char* use, tNotifying<i32> value, tRange<i32> range = {})
        : id(attribute), role(use), setting(tDefault<i32>{value.value, range, true}) {}
    constexpr tStep(u32 attribute, const char* use, tEmptyText) : id(attribute), role(use), setting(tEmptyText{}) {}
    constexpr tStep(u32 attribute, const char* use, tOmitted) : id(attribute), role(use), setting(tOmitted{}) {}
    tStep(const tStep&) = delete;
    tStep& operator=(const tStep&) = delete;

    constexpr bool isOmitted() const { return std::holds_alternative<tOmitted>(setting); }
};

}

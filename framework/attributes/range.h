#pragma once
// Which values an attribute takes. Ranges are constants that stand in tables, next to the default that they go with:
//
//   between(2u, 4294967295u)    oneOf(1e7, 2e7)    oneOf(u"", u"OnboardClock")    grid(0.0, 5.0, 0.009765625)
//
// An attribute keeps the address of its range, so a range must not move.

#include "framework/types.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <span>
#include <string_view>
#include <type_traits>
#include <variant>

namespace nZVMEL200 {

// The type of a value in a constant table: text is a view, every other type stays as it is.
template <class T> using tConstant =
    std::conditional_t<std::is_convertible_v<T, std::u16string_view>, std::u16string_view, T>;

// Takes every value.
struct tNoRange {};

// Accepts the values between the bounds, both included; none when the bounds are the wrong way round.
template <class T> struct tBetween { T low, high; };

// Takes what is in the list. Users see it in this order.
template <class T> struct tOneOf {
    static constexpr std::size_t kMostValues = 9;

    std::array<T, kMostValues> list{};
    std::size_t count = 0;

    constexpr std::span<const T> values() const { return {list.data(), count}; }
};

// Takes what lies between the bounds and moves it to the nearest of the points low, low + interval, ...
template <class T> struct tGrid { T low, high, interval; };

template <class T> using tRange = std::variant<tNoRange, tBetween<T>, tOneOf<T>, tGrid<T>>;

template <class T> constexpr tBetween<T> between(T low, T high) { return {low, high}; }
constexpr tBetween<double> atLeast(double low) { return {low, std::numeric_limits<double>::infinity()}; }
inline constexpr tBetween<double> kAnyNumber{-std::numeric_limits<double>::max(), std::numeric_limits<double>::max()};

template <class First, class... Rest> constexpr tOneOf<tConstant<First>> oneOf(First first, Rest... rest) {
    static_assert((std::is_same_v<tConstant<First>, tConstant<Rest>> && ...), "the values are of different types");
    static_assert(1 + sizeof...(rest) <= tOneOf<First>::kMostValues);
    return {{first, rest...}, 1 + sizeof...(rest)};
}

constexpr tGrid<double> grid(double low, double high, double interval) { return {low, high, interval}; }

// Whether the range accepts the value, which it may coerce. NaN is in no range. Text is compared as its type compares
// it, so an attribute's text is compared without regard to case.
template <class T, class Value> constexpr bool coerce(const tRange<T>& range, Value& value) {
    struct tJudge {
        Value& value;
        constexpr bool operator()(const tNoRange&) const { return true; }
        constexpr bool operator()(const tBetween<T>& r) const { return r.low <= value && value <= r.high; }
        constexpr bool operator()(const tOneOf<T>& r) const {
            return std::ranges::any_of(r.values(), [&](const T& taken) { return value == taken; });
        }
        constexpr bool operator()(const tGrid<T>& r) const {
            if (!(r.low <= value && value <= r.high)) return false;
            if constexpr (std::is_floating_point_v<T>) {
                const T last = std::floor((r.high - r.low) / r.interval);
                value = r.low + std::min(std::round((value - r.low) / r.interval), last) * r.interval;
            }
            return true;
        }
    };
    return std::visit(tJudge{value}, range);
}

}

using nZVMEL200::atLeast;
using nZVMEL200::between;
using nZVMEL200::grid;
using nZVMEL200::kAnyNumber;
using nZVMEL200::oneOf;
using nZVMEL200::tConstant;
using nZVMEL200::tRange;

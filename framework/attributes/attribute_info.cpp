#include "framework/attributes/attribute_info.h"

#include <algorithm>
#include <cctype>
#include <charconv>

// Each line of the catalogue adds itself when the library is loaded. A name that stands twice does not compile.
#define ENUMERATION(name, ...)                                                                                         \
    enum class name : i32 { __VA_ARGS__ };                                                                             \
    [[maybe_unused]] static std::string_view spell(name) { return #__VA_ARGS__; }                                      \
    static_assert(true)
#define ATTRIBUTE(name, number, type, description) static const bool name = add<type>(number, #name, description)

#include "framework/attributes/attribute_id.h"

namespace nZVTLXA100 {
namespace {

using tKind = tAttributeInfo::tKind;
using tNamedValues = std::vector<tAttributeInfo::tNamedValue>;

constinit std::vector<tAttributeInfo> attributes;

// "rising = 10280, falling = 10171"
tNamedValues parseValues(std::string_view list) {
    tNamedValues values;
    while (!list.empty()) {
        auto& value = values.emplace_back(list.substr(0, list.find_first_of(" =")));
        list.remove_prefix(list.find_first_not_of(" =", value.name.size()));
        list = {std::from_chars(list.begin(), list.end(), value.number).ptr, list.end()};
        list.remove_prefix(std::min(list.find_first_not_of(", "), list.size()));
    }
    return values;
}

// "kSampleClockRate" is "sampleClockRate", "kADCTimingMode" is "adcTimingMode".
std::string toUsersName(std::string_view constant) {
    std::string name(constant.substr(1));
    const auto isUpper = [&](std::size_t i) { return i >= name.size() || !std::islower(name[i]); };
    for (std::size_t i = 0; i < name.size() && isUpper(i) && (i == 0 || isUpper(i + 1)); ++i)
        name[i] = static_cast<char>(std::tolower(name[i]));
    return name;
}

template <class T> constexpr tKind kKindOf = std::is_enum_v<T> ? tKind::enumerated : tKind::none;
template <> constexpr tKind kKindOf<i32> = tKind::signed32;
template <> constexpr tKind kKindOf<u32> = tKind::unsigned32;
template <> constexpr tKind kKindOf<u64> = tKind::unsigned64;
template <> constexpr tKind kKindOf<double> = tKind::real;
template <> constexpr tKind kKindOf<tText> = tKind::text;

template <class T> struct tEntryOf : std::type_identity<T> {};
template <class T> struct tEntryOf<std::vector<T>> : std::type_identity<T> {};

template <class T> [[gnu::noinline]] bool add(u32 number, std::string_view constant, std::string_view description) {
    using tEntry = typename tEntryOf<T>::type;
    tAttributeInfo info{number, toUsersName(constant), description, kKindOf<tEntry>, !std::is_same_v<T, tEntry>, {}};
    if constexpr (std::is_enum_v<tEntry>) {
        static const tNamedValues values = parseValues(spell(tEntry{}));
        info.values = values;
    }
    attributes.push_back(std::move(info));
    return true;
}

bool isSameName(std::string_view first, std::string_view second) {
    const auto lower = [](unsigned char letter) { return std::tolower(letter); };
    return std::ranges::equal(first, second, {}, lower, lower);
}

}
}

#include "framework_attributes_catalogue.h"

namespace nZVTLXA100 {

std::string tAttributeInfo::nameOf(i32 value) const {
    const auto found = std::ranges::find(values, value, &tNamedValue::number);
    return found == values.end() ? std::to_string(value) : std::string(found->name);
}

std::optional<i32> tAttributeInfo::findValue(std::string_view valueName) const {
    const auto found = std::ranges::find_if(values, [&](auto& value) { return isSameName(value.name, valueName); });
    return found == values.end() ? std::nullopt : std::optional(found->number);
}

std::span<const tAttributeInfo> getAllAttributes() { return attributes; }

const tAttributeInfo* findAttribute(u32 number) {
    const auto found = std::ranges::find(attributes, number, &tAttributeInfo::number);
    return found == attributes.end() ? nullptr : &*found;
}

const tAttributeInfo* findAttribute(std::string_view name) {
    const auto found = std::ranges::find_if(attributes, [&](auto& info) { return isSameName(info.name, name); });
    return found == attributes.end() ? nullptr : &*found;
}

}

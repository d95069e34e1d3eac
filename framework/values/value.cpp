#include "framework/values/value.h"

#include "framework/broker/clone.h"
#include "framework/values/number_text.h"

#include <cmath>
#include <limits>
#include <optional>
#include <span>
#include <utility>

namespace nZVAVL100 {
namespace {

template <class T> constexpr bool kIsList = false;
template <class T> constexpr bool kIsList<std::vector<T>> = true;

template <class T> std::span<const T> itemsOf(const T& value) { return {&value, 1}; }
template <class T> std::span<const T> itemsOf(const std::vector<T>& list) { return list; }

template <class T> constexpr bool kIsText = std::is_convertible_v<const T&, std::u16string_view>;

template <class T> tElement toElement(const T& item) {
    if constexpr (kIsText<T>)
        return std::u16string_view(item);
    else if constexpr (std::is_floating_point_v<T>)
        return double(item);
    else if constexpr (std::is_signed_v<T>)
        return i64(item);
    else
        return u64(item);
}

// The element as the other type, unless something of it would be lost.
template <class To> std::optional<To> convert(const tElement& element) {
    return std::visit(
        [](auto from) -> std::optional<To> {
            using tFrom = decltype(from);
            if constexpr (kIsText<To>) {
                if constexpr (kIsText<tFrom>)
                    return To(from);
                else
                    return To(toText(from));
            } else if constexpr (kIsText<tFrom>) {
                return {};
            } else if constexpr (std::is_floating_point_v<To>) {
                return static_cast<To>(from);
            } else if constexpr (std::is_floating_point_v<tFrom>) {
                constexpr To lowest = std::numeric_limits<To>::min();
                const double end = std::ldexp(1.0, std::numeric_limits<To>::digits);
                if (!(from >= double(lowest) && from < end) || from != std::floor(from)) return {};
                return static_cast<To>(from);
            } else {
                if (!std::in_range<To>(from)) return {};
                return static_cast<To>(from);
            }
        },
        element);
}

template <class T> bool put(T& value, const tElement& element) {
    std::optional<T> converted = convert<T>(element);
    if (converted) value = std::move(*converted);
    return converted.has_value();
}
template <class T> bool put(std::vector<T>& list, const tElement& element) { return put(list.emplace_back(), element); }

// In a stream an element is its place in tElement and its content, so that any type can read what another one wrote.
void write(nZVORB100::iObjectWriter& writer, const tElement& element, i32& status) {
    writer.writeU8(static_cast<u8>(element.index()), status);
    std::visit(
        [&](auto content) {
            if constexpr (kIsText<decltype(content)>)
                writer.writeWideText(content, status);
            else if constexpr (std::is_floating_point_v<decltype(content)>)
                writer.writeF64(content, status);
            else
                writer.writeU64(static_cast<u64>(content), status);
        },
        element);
}

// A text is kept in the given place.
tElement read(nZVORB100::iObjectReader& reader, std::u16string& text, i32& status) {
    switch (reader.readU8(status)) {
    case 0: return static_cast<i64>(reader.readU64(status));
    case 1: return reader.readU64(status);
    case 2: return reader.readF64(status);
    case 3: return text = reader.readWideText(status);
    default: mergeCode(status, kUndefined); return {};
    }
}

std::partial_ordering compare(const tElement& first, const tElement& second) {
    return std::visit(
        [](auto a, auto b) -> std::partial_ordering {
            constexpr bool isText = kIsText<decltype(a)>, otherIsText = kIsText<decltype(b)>;
            if constexpr (isText != otherIsText)
                return isText <=> otherIsText;
            else if constexpr (isText)
                return compareCaseInsensitive(a, b) <=> 0;
            else if constexpr (std::is_integral_v<decltype(a)> && std::is_integral_v<decltype(b)>)
                return std::cmp_less(a, b) ? std::partial_ordering::less : std::cmp_greater(a, b) <=> false;
            else
                return double(a) <=> double(b);
        },
        first, second);
}

}

bool operator==(const iValue& first, const iValue& second) { return (first <=> second) == 0; }

std::partial_ordering operator<=>(const iValue& first, const iValue& second) {
    if (first.isList() != second.isList()) return first.isList() <=> second.isList();
    if (first.getCount() != second.getCount()) return first.getCount() <=> second.getCount();
    for (std::size_t i = 0; i < first.getCount(); ++i)
        if (const auto order = compare(first.getElement(i), second.getElement(i)); order != 0) return order;
    return std::partial_ordering::equivalent;
}

template <class T> bool tValue<T>::isList() const { return kIsList<T>; }
template <class T> std::size_t tValue<T>::getCount() const { return itemsOf(value).size(); }
template <class T> tElement tValue<T>::getElement(std::size_t index) const { return toElement(itemsOf(value)[index]); }

template <class T> void tValue<T>::assign(const iValue& source, tStatus2& status) {
    if (status.isFatal()) return;
    if (source.isList() != kIsList<T>) return raise(status, kUndefined);
    T taken{};
    for (std::size_t i = 0; i < source.getCount(); ++i)
        if (!put(taken, source.getElement(i))) return raise(status, kUndefined);
    value = std::move(taken);
}

template <class T> nZVORB100::iCloneable* tValue<T>::clone(i32& status) const { return cloneOf(*this, status); }

template <class T> void tValue<T>::writeExternal(nZVORB100::iObjectWriter& writer, i32& status) const {
    if constexpr (kIsList<T>) writer.writeU32(static_cast<u32>(value.size()), status);
    for (std::size_t i = 0; i < getCount(); ++i) write(writer, getElement(i), status);
}

template <class T> void tValue<T>::readExternal(nZVORB100::iObjectReader& reader, i32& status) {
    T taken{};
    // The count is not trusted: the list grows as elements arrive.
    for (u32 left = kIsList<T> ? reader.readU32(status) : 1; left > 0 && status >= 0; --left) {
        std::u16string text;
        const tElement element = read(reader, text, status);
        if (status >= 0 && !put(taken, element)) mergeCode(status, kUndefined);
    }
    if (status >= 0) value = std::move(taken);
}

}

DEFINE_IDENTITY(nZVAVL100::iValue);
#define DEFINE_VALUE(name, ...)                                                                                        \
    DEFINE_IDENTITY(nZVAVL100::tValue<__VA_ARGS__>);                                                                   \
    template class nZVAVL100::tValue<__VA_ARGS__>;                                                                     \
    REGISTER_CLASS_AS("nZVAVL100::tValue<" name ">", nZVAVL100::tValue<__VA_ARGS__>)
FOR_EACH_VALUE_TYPE(DEFINE_VALUE);

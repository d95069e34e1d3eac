#include "plugin/digitizer/eeprom/value.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace nZVHSDR4QLR100 {
namespace {

static_assert(std::endian::native == std::endian::little, "numbers are copied to and from the image as they are");

// Numbers and short texts.
template <class T>
concept Fixed = std::is_arithmetic_v<T> || std::is_same_v<T, tShortText>;

// The variant's own copy constructor crashes in the library of g++ 12 when the copy of a text runs out of memory.
tEepromMapValue::tContent copyOf(const tEepromMapValue::tContent& content) {
    return std::visit([](const auto& held) { return tEepromMapValue::tContent(held); }, content);
}

std::size_t widthOf(std::monostate) { return 8; }
std::size_t widthOf(const Fixed auto& value) { return sizeof value; }
std::size_t widthOf(const std::ranges::range auto& elements) { return std::span(elements).size_bytes(); }

void encode(std::monostate, std::span<u8>) {}
void encode(const Fixed auto& value, std::span<u8> field) { std::memcpy(field.data(), &value, sizeof value); }
void encode(const std::string& text, std::span<u8> field) {
    std::fill(std::ranges::copy(text, field.begin()).out, field.end(), 0);
}
void encode(const std::u16string& text, std::span<u8> field) {
    auto next = field.begin();
    for (const char16_t unit : text) {
        *next++ = static_cast<u8>(unit >> 8);
        *next++ = static_cast<u8>(unit);
    }
    std::fill(next, field.end(), 0);
}
void encode(const std::vector<float>& list, std::span<u8> field) {
    for (std::size_t i = 0; i < list.size(); ++i) encode(list[i], field.subspan(i * sizeof(float)));
}

void decode(std::monostate, std::span<const u8>) {}
template <Fixed T> void decode(T& value, std::span<const u8> field) {
    std::array<u8, sizeof(T)> bytes;
    std::copy_n(field.begin(), bytes.size(), bytes.begin());
    value = std::bit_cast<T>(bytes);
}
void decode(std::string& text, std::span<const u8> field) { text.assign(field.begin(), std::ranges::find(field, 0)); }
void decode(std::u16string& text, std::span<const u8> field) {
    text.clear();
    for (; field.size() >= 2 && (field[0] | field[1]) != 0; field = field.subspan(2))
        text += static_cast<char16_t>(field[0] << 8 | field[1]);
}
void decode(std::vector<float>& list, std::span<const u8> field) {
    for (std::size_t i = 0; i < list.size(); ++i) decode(list[i], field.subspan(i * sizeof(float)));
}

}

tEepromMapValue::tEepromMapValue(const tContent& value, u32 fieldSize, tStatus2& status) {
    if (getWidth(value) > fieldSize) {
        raise(status, kDigitizerFault);
        return;
    }
    content = copyOf(value);
    size = fieldSize;
}

tEepromMapValue::tEepromMapValue(const tEepromMapValue& other) : content(copyOf(other.content)), size(other.size) {}

std::size_t tEepromMapValue::getWidth(const tContent& value) {
    return std::visit([](const auto& held) { return widthOf(held); }, value);
}

u64 tEepromMapValue::getBits() const {
    return std::visit(
        []<class T>(const T& held) {
            u64 bits = 0;
            if constexpr (Fixed<T>) std::memcpy(&bits, &held, sizeof held);
            return bits;
        },
        content);
}

double tEepromMapValue::toDouble() const {
    return std::visit(
        []<class T>(const T& held) {
            if constexpr (std::is_arithmetic_v<T>) return static_cast<double>(held);
            return 0.0;
        },
        content);
}

bool tEepromMapValue::equals(const tEepromMapValue& other) const {
    if (getType() != other.getType()) return false;
    return std::visit(
        [&]<class T>(const T& held) {
            if constexpr (std::ranges::range<T>) return held == std::get<T>(other.content);
            return getBits() == other.getBits();
        },
        content);
}

void tEepromMapValue::toBytes(std::span<u8> field) const {
    std::visit([&](const auto& held) { encode(held, field.first(getEncodedSize())); }, content);
}

tEepromMapValue tEepromMapValue::fromBytes(std::span<const u8> field) const {
    tEepromMapValue decoded = *this;
    std::visit([&](auto& held) { decode(held, field.first(getEncodedSize())); }, decoded.content);
    return decoded;
}

}

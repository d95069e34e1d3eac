#pragma once
// Whole numbers as bytes, the least significant one first.

#include "framework/types.h"

#include <span>

// Reads the number from the first bytes, of which there must be at least sizeof(T).
template <class T> constexpr T readLittleEndian(std::span<const u8> bytes) {
    T value = 0;
    for (std::size_t i = 0; i < sizeof(T); ++i) value = static_cast<T>(value | T{bytes[i]} << 8 * i);
    return value;
}

// Fills the field, which has at most 8 bytes; higher bytes of the value are dropped.
constexpr void writeLittleEndian(std::span<u8> field, u64 value) {
    for (std::size_t i = 0; i < field.size(); ++i) field[i] = static_cast<u8>(value >> 8 * i);
}

#pragma once
// The table for a CRC that takes its highest bit first.

#include "framework/types.h"

#include <array>

// `constexpr auto kTable = buildCrcTable(0x04C11DB7);` costs nothing at run time.
constexpr std::array<u32, 256> buildCrcTable(u32 polynomial) {
    std::array<u32, 256> table{};
    for (u32 i = 0; i < table.size(); ++i) {
        u32 remainder = i << 24;
        for (int bit = 0; bit < 8; ++bit) remainder = remainder << 1 ^ (remainder >> 31 ? polynomial : 0);
        table[i] = remainder;
    }
    return table;
}

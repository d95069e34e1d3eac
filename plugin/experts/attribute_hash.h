#pragma once
// Turns the IDs of an expert's attributes into 0, 1, 2, ... Made by the compiler from a plain list:
//
//   constexpr tAttributeList kAIDeviceAttributes({kInputBufferSize, kInputFIFOSize, kOverwriteMode, ...});
//
// The list's order is the one in which the attributes are exported.

#include "framework/types.h"

#include <algorithm>
#include <array>
#include <bit>
#include <span>

namespace nZVQLX100 {

constexpr u32 kNoAttribute = 0xFFFFFFFF;

// What all lists look like to an attribute map.
class tAttributeHash {
  public:
    tAttributeHash() = default; // of no attributes
    constexpr tAttributeHash(std::span<const u32> list, const u8* table, u32 factor, u32 shift)
        : ids(list), indexes(table), multiplier(factor), discardedBits(shift) {}

    constexpr std::span<const u32> getIDs() const { return ids; }

    // kNoAttribute when the ID is not in the list.
    constexpr u32 indexOf(u32 id) const {
        if (ids.empty()) return kNoAttribute;
        const u32 index = candidateFor(id);
        return ids[index] == id ? index : kNoAttribute;
    }
    // The only index that the ID can have. The hash must not be empty.
    constexpr u32 candidateFor(u32 id) const { return indexes[(id * multiplier) >> discardedBits]; }

  private:
    std::span<const u32> ids;
    const u8* indexes = nullptr;
    u32 multiplier = 0, discardedBits = 0;
};

template <std::size_t N> class tAttributeList {
  public:
    consteval explicit tAttributeList(const u32 (&list)[N]) {
        std::ranges::copy(list, ids.begin());
        for (std::size_t i = 0; i < N; ++i)
            if (std::find(ids.begin(), ids.begin() + i, ids[i]) != ids.begin() + i) throw "an ID stands twice";
        while (!separates(multiplier)) multiplier = multiplier * 1664525 + 1013904223;
    }
    constexpr operator tAttributeHash() const& { return {ids, indexes.data(), multiplier, 32 - kBits}; }
    constexpr operator tAttributeHash() const&& = delete; // the hash keeps the address of the tables

  private:
    static_assert(N <= 255);
    // About one multiplier in a hundred separates all IDs.
    static constexpr u32 kBits = std::bit_width(N * N / 8 + N);

    // Whether the IDs all get places of their own; fills the table.
    consteval bool separates(u32 factor) {
        std::array<bool, 1 << kBits> taken{};
        for (std::size_t i = 0; i < N; ++i) {
            const u32 place = (ids[i] * factor) >> (32 - kBits);
            if (taken[place]) return false;
            taken[place] = true;
            indexes[place] = static_cast<u8>(i);
        }
        return true;
    }

    std::array<u32, N> ids{};
    std::array<u8, 1 << kBits> indexes{};
    u32 multiplier = 0x9E3779B1;
};

}

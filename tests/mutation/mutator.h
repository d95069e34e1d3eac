// Seeded damage to valid bytes and texts: flipped bits, extreme numbers, parts that are cut off, repeated or spliced
// in.
#pragma once

#include "framework/types.h"

#include <random>
#include <span>
#include <string>
#include <vector>

class tMutator {
  public:
    using tBytes = std::vector<u8>;

    explicit tMutator(u32 seed) : random(seed) {}

    // From 0 to count - 1.
    std::size_t below(std::size_t count) { return random() % count; }
    bool oneIn(std::size_t count) { return below(count) == 0; }
    template <class List> const auto& pick(const List& list) { return std::data(list)[below(std::size(list))]; }

    // The size stays. Numbers begin at multiples of the alignment, in either byte order.
    void overwrite(std::span<u8> bytes, std::size_t alignment = 1);
    // The size can change, and parts of the donor can appear.
    tBytes mutate(tBytes bytes, const tBytes& donor, std::size_t alignment = 1);
    std::u16string mutate(std::u16string text, const std::u16string& donor);

  private:
    std::size_t chooseCount() { return 1 + below(std::size_t{1} << below(4)); }
    tBytes makeNumber();
    void overwriteOnce(std::span<u8> bytes, std::size_t alignment);
    template <class List> void resize(List& list, const List& donor);

    std::mt19937 random;
};

#pragma once
// A version in one 32-bit word, so that versions compare as numbers: 8 bits major, 4 minor, 4 update, 2 phase, 14
// build.

#include "framework/types.h"

#include <compare>
#include <string>

struct tSSVersion {
    u32 word = 0;

    // "22.8.0f211"; the letter is the phase: development, alpha, beta or final.
    std::string toString() const;

    friend auto operator<=>(const tSSVersion&, const tSSVersion&) = default;
};

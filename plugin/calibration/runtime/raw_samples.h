#pragma once
// The codes of an acquisition, scan after scan, and their means.

#include "framework/types.h"

#include <array>
#include <span>

namespace nZVQLR100 {

// The constant term comes first.
using tCubic = std::array<double, 4>;

struct tRawSamples {
    std::span<const u8> bytes;
    u32 width = 2; // bytes of a sample: 2, or else 4
    bool isSigned = true;
    u32 channels = 1;

    // The means of one channel of the scan: of its codes, and of the polynomial's value for each code.
    double getMean(u32 channel = 0) const;
    double getMean(const tCubic& polynomial, u32 channel = 0) const;
    // Whether one of its codes is the lowest or the highest of a converter with so many bits.
    bool isClipped(u32 bits, u32 channel = 0) const;
};

}

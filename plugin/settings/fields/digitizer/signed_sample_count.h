#pragma once
// A delay or an offset in sample periods, as sign and magnitude.

#include "framework/types.h"

#include <cstddef>

namespace nZVHSDR4QLR100 {

struct signedSampleCount {
    u32 negative = 0;
    u32 reserved4 = 0;
    u64 magnitude = 0;

    static constexpr signedSampleCount of(i64 samples) {
        return {samples < 0, 0, samples < 0 ? 0 - static_cast<u64>(samples) : static_cast<u64>(samples)};
    }
    constexpr i64 get() const { return static_cast<i64>(negative ? 0 - magnitude : magnitude); }

    friend bool operator==(const signedSampleCount&, const signedSampleCount&) = default;
    void clearReserved() { reserved4 = 0; }
};
static_assert(sizeof(signedSampleCount) == 16);
static_assert(offsetof(signedSampleCount, magnitude) == 8);

}

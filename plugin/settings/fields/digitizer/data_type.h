#pragma once
// The type of a digitizer's samples: the width of a component, and whether a sample has one or two (I and Q).

#include "framework/status/catalogue/primitives.h"
#include "framework/status/status.h"

#include <cstddef>

namespace nZVHSDR4QLR100 {

// The struct has the layout of its slot in a settings block.
struct tDataType {
    static constexpr u32 kI8 = 1, kI16 = 2, kI32 = 4, kF64 = 8;
    static constexpr u32 kComplexI8 = 1000, kComplexI16 = 1001, kComplexI32 = 1002, kComplexF64 = 1003;

    constexpr tDataType() = default;
    constexpr explicit tDataType(u32 typeCode) : code(typeCode) {}

    // All three return 1 on an error. An unknown code raises kUnknownDataType. Sizes are in bytes.
    u32 getNumComponents(tStatus2& status) const { return isKnown(status) && isComplex() ? 2 : 1; }
    u32 getComponentSize(tStatus2& status) const {
        if (!isKnown(status)) return 1;
        return isComplex() ? 1u << (code - kComplexI8) : code;
    }
    u32 getSampleSize(tStatus2& status) const { return getNumComponents(status) * getComponentSize(status); }

    constexpr bool isComplex() const { return code >= kComplexI8 && code <= kComplexF64; }
    friend constexpr bool operator==(const tDataType& a, const tDataType& b) { return a.code == b.code; }
    void clearReserved() { *this = tDataType(code); }

    u32 reserved0 = 0, reserved4 = 0;
    u32 code = kI8;
    u32 reserved12 = 0;

  private:
    bool isKnown(tStatus2& status) const {
        if (code != kI8 && code != kI16 && code != kI32 && code != kF64 && !isComplex())
            raise(status, kUnknownDataType);
        return status.isNotFatal();
    }
};
static_assert(sizeof(tDataType) == 16);
static_assert(offsetof(tDataType, code) == 8);

}

#pragma once
// A 16-byte identifier of a device or a class, with its text form "{00112233-4455-6677-8899-AABBCCDDEEFF}".

#include "framework/types.h"

#include <array>
#include <bit>
#include <compare>
#include <functional>
#include <string>
#include <string_view>

namespace nZVORB100 {

struct tGUID {
    std::array<u8, 16> bytes{}; // in the order in which the text form shows them

    std::string toString() const;
    // The braces may be missing; any other form gives kUndefined and a GUID of zeros.
    static tGUID fromString(std::string_view text, i32& status);

    template <class List> void external(List& list) { list(bytes); }

    friend auto operator<=>(const tGUID&, const tGUID&) = default;
};

}

template <> struct std::hash<nZVORB100::tGUID> {
    std::size_t operator()(const nZVORB100::tGUID& guid) const noexcept {
        const auto halves = std::bit_cast<std::array<u64, 2>>(guid.bytes);
        return halves[0] ^ halves[1] * 0x9E3779B97F4A7C15u;
    }
};

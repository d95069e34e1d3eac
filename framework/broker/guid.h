#pragma once
// A 16-byte identifier of a device or a class, with its text form "{00112233-4455-6677-8899-AABBCCDDEEFF}".

#include "framework/types.h"

#include <array>
#include <compare>
#include <string>
#include <string_view>

namespace nZVORB100 {

struct tGUID {
    std::array<u8, 16> bytes{}; // in the order in which the text form shows them

    std::string toString() const;
    // The braces may be missing; any other form gives -50150 and a GUID of zeros.
    static tGUID fromString(std::string_view text, i32& status);

    friend auto operator<=>(const tGUID&, const tGUID&) = default;
};

}

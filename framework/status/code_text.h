// The catalogue of status codes at run time: what a code means, for people.
#pragma once

#include "framework/types.h"

#include <span>
#include <string_view>

struct tCodeInfo {
    i32 code;
    std::u16string_view sentence;
};
std::span<const tCodeInfo> getAllCodes();

// The sentence has no full stop, so that a description can follow.
std::u16string_view textOfCode(i32 code);

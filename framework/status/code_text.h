#pragma once
// What a status code means, in a few words for people.

#include "framework/types.h"

#include <string_view>

// Without a full stop, and ready for a description to follow.
std::u16string_view textOfCode(i32 code);

#pragma once
// A status as a plain block of memory, for callers that know no more than its layout.

#include "framework/status/status.h"

#include <cstddef>

// Its creator sets the size. A block that is shorter than this one carries the code alone.
struct tCStatusBlock {
    u32 size = sizeof(tCStatusBlock);
    i32 code = 0;
    char component[10]{}; // both texts end with a zero
    char sourceFile[101]{};
    u32 line = 0;
    u64 extension = 0;
    u8 unused[72]{};
};
static_assert(sizeof(tCStatusBlock) == 208 && offsetof(tCStatusBlock, line) == 120);

// Stores a code with its origin, as far as the rule of mergeCode allows; false when it does not. A path that is too
// long keeps its two ends.
bool setCStatus(tCStatusBlock& block, i32 code, std::string_view component, std::string_view sourceFile, u32 line);

tCStatusBlock toCStatus(const tStatus2& status);
void mergeCStatus(tStatus2& status, const tCStatusBlock& block);

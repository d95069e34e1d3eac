// The general status codes, and the rule by which a new code meets an old one.
#pragma once

#include "framework/status/catalogue/general.h"

// A code of 0 takes any new one, a warning is replaced by an error only, an error never.
constexpr void mergeCode(i32& status, i32 code) {
    if (status == 0 || (status > 0 && code < 0)) status = code;
}

// A number with which an environment variable steers a randomized test.
#pragma once

#include "framework/types.h"

#include <cstdlib>
#include <string>

inline u32 getEnvironmentNumber(const char* name, u32 usual) {
    const char* const given = std::getenv(name);
    return given ? static_cast<u32>(std::stoul(given)) : usual;
}

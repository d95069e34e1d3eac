#pragma once
// The speed goals: how long a benchmark may take, as a multiple of its baseline.

#include <span>

struct tGoal {
    const char* what;
    const char* benchmark;
    const char* baseline; // another benchmark, or one of the two below
    double limit;         // of the ratio
};

inline constexpr char kOneMillisecond[] = "1 ms";
inline constexpr char kOneKilobyte[] = "1 KB of heap"; // for a benchmark with the counter "heapKB"

std::span<const tGoal> getGoals();

#pragma once
// The size of the largest piece of memory that this program asked for since a test set it to 0.

#include <atomic>
#include <cstddef>

extern std::atomic<std::size_t> largestAllocation;

// What the tests' own operator new can do: measure, count, and fail.
#pragma once

#include <atomic>
#include <cstddef>

// The size is in bytes; a test sets it to 0 first.
extern std::atomic<std::size_t> largestAllocation;

// Allocations minus deallocations, of all threads.
std::ptrdiff_t getLiveAllocations();
// The bytes that they hold.
std::ptrdiff_t getLiveBytes();

// Makes one allocation of this thread fail while it lives: the one after so many others.
class tFailingAllocation {
  public:
    explicit tFailingAllocation(std::size_t index);
    ~tFailingAllocation();
    tFailingAllocation(const tFailingAllocation&) = delete;
    tFailingAllocation& operator=(const tFailingAllocation&) = delete;

    bool hasHappened() const;
};

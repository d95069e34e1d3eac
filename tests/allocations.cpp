/*
 * Replaces the global operator new and delete, so that allocations can be counted, measured and
 * made to fail. The array and nothrow forms end in the plain ones, which keeps the bookkeeping in
 * one place. The totals are shared by all threads, but the countdown to a failure belongs to one
 * thread.
 */
#include "tests/allocations.h"

#include <cstdlib>
#include <malloc.h>
#include <new>

std::atomic<std::size_t> largestAllocation = 0;

namespace {
std::atomic<std::ptrdiff_t> live = 0, liveBytes = 0;
thread_local std::size_t countdown = 0; // the allocation that makes it 0 fails
}

std::ptrdiff_t getLiveAllocations() { return live; }
std::ptrdiff_t getLiveBytes() { return liveBytes; }

// The 1 is added because 0 means that nothing is to fail: index 0 gives 1, and the very next
// allocation takes it to 0 and fails.
tFailingAllocation::tFailingAllocation(std::size_t index) { countdown = index + 1; }
tFailingAllocation::~tFailingAllocation() { countdown = 0; }
bool tFailingAllocation::hasHappened() const { return countdown == 0; }

void* operator new(std::size_t size) {
    if (size > largestAllocation.load(std::memory_order_relaxed)) largestAllocation = size;
    // A countdown that has reached 0 stays there, so only one allocation fails and the later ones
    // work again.
    void* const memory = countdown != 0 && --countdown == 0 ? nullptr : std::malloc(size);
    if (!memory) throw std::bad_alloc();
    live.fetch_add(1, std::memory_order_relaxed);
    // The usable size can exceed the requested one. Both new and delete ask for it, so the sum
    // comes out even.
    liveBytes.fetch_add(std::ptrdiff_t(malloc_usable_size(memory)), std::memory_order_relaxed);
    return memory;
}

void* operator new(std::size_t size, const std::nothrow_t&) noexcept try {
    return operator new(size);
} catch (const std::bad_alloc&) { return nullptr; }

void operator delete(void* memory) noexcept {
    if (memory) live.fetch_sub(1, std::memory_order_relaxed);
    // For null the usable size is 0, so only the count above needs the check.
    liveBytes.fetch_sub(std::ptrdiff_t(malloc_usable_size(memory)), std::memory_order_relaxed);
    std::free(memory);
}

void operator delete(void* memory, std::size_t) noexcept { operator delete(memory); }

// A sanitizer brings array forms of its own, which would bypass the ones above.
void* operator new[](std::size_t size) { return operator new(size); }
void* operator new[](std::size_t size, const std::nothrow_t& tag) noexcept { return operator new(size, tag); }
void operator delete[](void* memory) noexcept { operator delete(memory); }
void operator delete[](void* memory, std::size_t) noexcept { operator delete(memory); }
